using System;
using OrvelEngine;
using OrvelScript.Lang;
using Random = OrvelEngine.Random;

/// <summary>Seeds the random numbers from the phone's tilt, or else from the clock.</summary>
public class RandomSeeder : MonoBehaviour {
    private const int ClockDigits = 8;

    private void Start() { SeedRandom(); }

    public static void SeedRandom() {
        float tilt = iPhoneInput.acceleration.x;
        if (tilt != 0) {
            Random.seed = (int)((double)tilt * Random.seed);
        } else {
            string clock = DateTime.Now.Ticks.ToString();
            Random.seed = Numbers.ParseInt(clock.Substring(clock.Length - ClockDigits));
        }
    }
}
