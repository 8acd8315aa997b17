using System.Collections;
using OrvelEngine;
using static Figures;

// Sends somebody along one random course after the other, and reports what no player would expect.
public class Observer : MonoBehaviour {
    private const int kCourses = 10;
    private static readonly float[] kSteps = { 1 / 60f, 0.02f, 0.025f, 1 / 30f };

    private int seed;

    // Most scripts move characters once a frame. Here most do it once a physics step, which is much faster.
    private bool isPerFrame => seed % 16 == 5;

    private IEnumerator Start() {
        int last = Mathf.RoundAsInt(iPhoneInput.acceleration.x) * kCourses;
        for (seed = last - kCourses + 1; seed <= last; ++seed) {
            Time.fixedDeltaTime = kSteps[seed / 4 % kSteps.Length];
            // A frame of a second holds many steps.
            Time.captureFramerate = isPerFrame ? Mathf.RoundAsInt(1 / Time.fixedDeltaTime) : 1;
            // Both hold from the next frame on.
            yield return null;
            yield return WaitForStep();
            Trip plain = MakeTrip(new Site());
            yield return StartCoroutine(Play(plain));
            if (plain.failures.Count > 0) continue;
            Trip other = MakeTrip(PickOtherSite());
            yield return StartCoroutine(Play(other));
            if (!plain.isChaotic && other.failures.Count == 0) Compare(plain, other);
        }
        Debug.Log("# done");
        // Frames without physics steps pass quickly.
        Time.timeScale = 0;
    }

    private Trip MakeTrip(Site site) {
        var dice = new Dice(seed);
        switch (dice.NextInt(0, 10)) {
            case 0:
            case 1:
            case 2:
            case 3: return new Walker(dice, site);
            case 4:
            case 5:
            case 6: return new Drive(dice, site);
            case 7: return new Roll(dice, site);
            case 8: return new Ride(dice, site);
            default: return new Throw(dice, site);
        }
    }

    private Site PickOtherSite() {
        switch (seed % 4) {
            case 0: return new Site { origin = new Vector3(300, 20, -200), name = ", far away" };
            case 1: return new Site { turn = Quaternion.Euler(0, 90, 0), name = ", turned" };
            case 2: return new Site { scale = 2, name = ", twice as large" };
            default: return new Site { otherGround = 1 + seed / 4 % 4, name = ", on other ground" };
        }
    }

    private object WaitForStep() => isPerFrame ? null : new WaitForFixedUpdate();

    private IEnumerator Play(Trip trip) {
        while (!trip.isOver) {
            trip.Move();
            yield return WaitForStep();
            trip.Advance();
        }
        foreach (string failure in trip.failures) Report(failure);
        trip.Destroy();
    }

    private void Report(string failure) =>
        Debug.Log("# course " + seed + " " + failure + (isPerFrame ? " (moved once a frame)" : ""));

    // The same course has to end alike everywhere.
    private void Compare(Trip plain, Trip other) {
        if (plain.arrival == 0 || other.arrival == 0) return;
        float scale = other.unit / plain.unit, apart = Vector3.Distance(other.end / scale, plain.end);
        if (Mathf.Abs(other.arrival - plain.arrival) > 0.1f + 0.05f * plain.arrival ||
            apart > 0.5f * plain.unit + 0.02f * plain.end.length)
            Report("differs: arrives after " + Round(plain.arrival) + " s at " + Round(plain.end) +
                   ", but after " + Round(other.arrival) + " s at " + Round(other.end / scale) + " " + other);
    }
}
