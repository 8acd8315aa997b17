using System.Collections;
using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// Plays fifty crowds, and reports what no sound crowd does.
public class Observer : MonoBehaviour {
    private const int kCrowds = 50;
    // In seconds. Once all characters are there, each goes his own way for a while.
    private const float kRestTime = 15, kWalkBegins = 3.5f, kWalkEnds = 5.5f, kWalkTime = 6;
    // In units per second.
    private const float kWalkSpeed = 3;

    private readonly List<string> reported = new List<string>();
    private int seed;
    private Crowd crowd;
    private float time;
    // Where the characters begin to walk.
    private List<Vector3> starts;

    private IEnumerator Start() {
        int last = Mathf.RoundAsInt(iPhoneInput.acceleration.x) * kCrowds;
        // Frames of a second hold many physics steps, so that little time goes into drawing.
        Time.captureFramerate = 1;
        for (seed = last - kCrowds + 1; seed <= last; ++seed) {
            reported.Clear();
            crowd = new Crowd(seed, false);
            yield return StartCoroutine(Play());
            if (crowd.walks) CheckWalk();
            else CheckRest();
            if (crowd.placing == Placing.Sliding) {
                Ground ground = crowd.ground;
                List<Vector3> ends = crowd.GetPlaces();
                crowd.Destroy();
                crowd = new Crowd(seed, true);
                yield return StartCoroutine(Play());
                CheckSlide(ground, ends);
            }
            crowd.Destroy();
        }
        Debug.Log("# done");
        // Frames without physics steps pass quickly.
        Time.timeScale = 0;
    }

    private IEnumerator Play() {
        Time.fixedDeltaTime = crowd.step;
        starts = null;
        time = 0;
        for (int i = 0; time < (crowd.walks ? kWalkTime : kRestTime); ++i, time += crowd.step) {
            crowd.Spawn(i);
            if (crowd.walks) Walk();
            yield return new WaitForFixedUpdate();
            for (int member = 0; member < crowd.members.Count; ++member) CheckMember(member);
        }
    }

    private void Report(string check, string figures) {
        if (reported.Contains(check)) return;
        reported.Add(check);
        Debug.Log("# crowd " + seed + " " + check + ": " + figures + " after " + Round(time) + " s " + crowd);
    }

    private Vector3 GetWay(int member) =>
        Quaternion.Euler(0, 360f * member / crowd.members.Count, 0) * new Vector3(0.8f, 0, 0.6f);

    private void Walk() {
        bool walks = time >= kWalkBegins && time < kWalkEnds;
        if (walks && starts == null) starts = crowd.GetPlaces();
        for (int i = 0; i < crowd.members.Count; ++i) {
            Vector3 way = walks ? GetWay(i) * kWalkSpeed : Vector3.zero;
            var character = (CharacterController)crowd.members[i].GetComponent(typeof(CharacterController));
            character.Move((way + Vector3.negativeAxisY * 5) * crowd.unit * crowd.step);
        }
    }

    private void CheckMember(int member) {
        Vector3 place = crowd.GetPlace(member);
        // What is round may roll far.
        if (!(place.length < 50 && place.y < 15)) Report("thrown", "is at " + Round(place) + " units");
        if (place.y < -0.6f) Report("falls", "is at " + Round(place) + " units");
        if (crowd.walks || crowd.placing == Placing.HeadOn) return;
        float speed = GetBody(member).velocity.length;
        if (speed > 12 * Mathf.Sqrt(crowd.unit)) Report("fast", "moves at " + Round(speed) + " m/s");
    }

    private Rigidbody GetBody(int member) => (Rigidbody)crowd.members[member].GetComponent(typeof(Rigidbody));

    private void CheckWalk() {
        // The walls of a corner are in their way.
        if (crowd.placing == Placing.Corner) return;
        const float expected = kWalkSpeed * (kWalkEnds - kWalkBegins);
        for (int i = 0; i < starts.Count; ++i) {
            float way = Vector3.Dot(crowd.GetPlace(i) - starts[i], GetWay(i));
            // Some have others in their way for a while.
            if (way < 0.3f * expected) Report("stuck", "walks " + Round(way) + " units of " + expected);
        }
    }

    private void CheckRest() {
        List<Vector3> places = crowd.GetPlaces();
        for (int i = 0; i < places.Count; ++i) {
            string who = crowd.members[i].name;
            if (!crowd.mayRoll && !GetBody(i).IsSleeping())
                Report("restless", who + " moves at " + Round(GetBody(i).velocity.length) + " m/s");
            if (places[i].y < 0.05f) Report("sunk", who + " is at " + Round(places[i]) + " units");
            for (int other = 0; other < i; ++other) {
                float apart = Vector3.Distance(places[i], places[other]);
                if (apart < 0.15f) Report("inside", who + " stays " + Round(apart) + " units from another");
            }
        }
        // A plank may slip below another, and what is round below what is not.
        bool mayPass = !crowd.isOfOneKind || crowd.members[0].name == "plank";
        if (crowd.placing == Placing.HeadOn && !mayPass && places[0].x > places[1].x)
            Report("through", "they pass through each other");
    }

    // What slides over flush pieces gets as far as on one box. Balls roll on.
    private void CheckSlide(Ground ground, List<Vector3> ends) {
        for (int i = 0; i < ends.Count; ++i) {
            Vector3 expected = crowd.GetPlace(i);
            if (crowd.members[i].name != "ball" && !(Vector3.Distance(ends[i], expected) < 0.3f))
                Report("trips", "ends at " + Round(ends[i]) + " on " + ground + ", but at " + Round(expected));
        }
    }
}
