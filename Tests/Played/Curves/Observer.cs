using System.Collections;
using OrvelEngine;

// Sends fifty things over curved ground, each beside its mirror image, and reports what mechanics does not
// allow.
public class Observer : MonoBehaviour {
    private const int kRides = 50;

    private int seed;

    private IEnumerator Start() {
        int first = Mathf.RoundAsInt(iPhoneInput.acceleration.x) * kRides;
        // Frames of a second hold many physics steps, so that little time goes into drawing.
        Time.captureFramerate = 1;
        for (seed = first; seed < first + kRides; ++seed) {
            Ride ride = MakeRide(false), image = MakeRide(true);
            while (!ride.isOver && !image.isOver) {
                yield return new WaitForFixedUpdate();
                ride.Advance();
                image.Advance();
            }
            float apart = Vector3.Distance(ride.position, image.position);
            if (ride.failure != null)
                Report(ride.failure);
            else if (image.failure != null)
                Report("mirrored, " + image.failure);
            else if (ride.isPredictable && apart > 0.05f + 0.1f * ride.way)
                Report("differs: ends " + Figures.Round(apart) + " m from its mirror image " + ride);
            ride.Destroy();
            image.Destroy();
        }
        Debug.Log("# done");
        // Frames without physics steps pass quickly.
        Time.timeScale = 0;
    }

    private Ride MakeRide(bool isMirrored) {
        var dice = new Dice(seed);
        Time.fixedDeltaTime = dice.Pick(0.01f, 1 / 60f, 0.02f, 1 / 30f);
        Kind kind = dice.Pick(Kind.Ball, Kind.Ball, Kind.Ball, Kind.Ball, Kind.Roller, Kind.Slider,
                              Kind.Crate, Kind.Doll, Kind.Car, Kind.Character);
        Vector3 origin = seed % 4 == 0 ? new Vector3(1000, 20, -500) : Vector3.zero;
        if (kind == Kind.Character) return new Walk(dice, origin, isMirrored);
        return new Coasting(dice, kind, origin, isMirrored);
    }

    private void Report(string failure) => Debug.Log("# ride " + seed + " " + failure);
}
