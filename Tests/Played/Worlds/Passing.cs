using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// Sends things past others, fast or slowly, with a gap of 2 mm to 30 cm. Nothing may touch.
class Passing {
    // In steps.
    public const int kFlight = 40;

    private const int kFlights = 6;
    // From one flight to the next, in metres.
    private const float kApart = 20;

    private readonly List<Flight> flights = new List<Flight>();
    private readonly GameObject root = new GameObject("Passing");
    private readonly Dice dice;
    private readonly float step;

    public Passing(Dice dice, float step, Vector3 origin) {
        this.dice = dice;
        this.step = step;
        Physics.gravity = Vector3.zero;
        for (int i = 0; i < kFlights; ++i) flights.Add(Send(origin + Vector3.axisY * kApart * i));
    }

    public void Destroy() => OrvelEngine.Object.DestroyImmediate(root);

    // Returns what was deflected or reported a touch.
    public IEnumerable<string> Check() {
        foreach (Flight flight in flights) {
            float turned = (flight.body.velocity - flight.velocity).length;
            float spun = (flight.body.angularVelocity - flight.spin).length;
            bool wasPushed =
                flight.other && flight.other.velocity.length + flight.other.angularVelocity.length > 0.001f;
            int touches = flight.touches.count;
            if (turned > 0.001f * flight.velocity.length || spun > 0.01f || wasPushed || touches > 0)
                yield return flight.text + " changes by " + Round(turned) + " m/s, with " + touches +
                             " reports";
        }
    }

    private Flight Send(Vector3 at) {
        float otherReach, reach, gap = 0.002f * Mathf.Pow(150, dice.Next(0, 1));
        string how = dice.Pick("fixed", "fixed", "kinematic", "dynamic", "trigger");
        GameObject other = MakeThing(how != "dynamic", how == "trigger", out otherReach);
        GameObject thing = MakeThing(false, false, out reach);
        var flight = new Flight { touches = (TouchCounter)thing.AddComponent(typeof(TouchCounter)) };
        other.transform.position = at;
        if (how == "kinematic" || how == "dynamic") {
            var body = (Rigidbody)other.AddComponent(typeof(Rigidbody));
            body.isKinematic = how == "kinematic";
            if (!body.isKinematic) flight.other = body;
        }
        // A twentieth of a metre to three metres a step.
        flight.velocity = Vector3.axisZ * 0.05f * Mathf.Pow(60, dice.Next(0, 1)) / step;
        // It passes the middle of its flight at any moment of a step.
        thing.transform.position = at + Vector3.axisX * (otherReach + reach + gap) -
                                   flight.velocity * step * (kFlight / 2 + dice.Next(0, 1));
        flight.body = (Rigidbody)thing.AddComponent(typeof(Rigidbody));
        flight.body.velocity = flight.velocity;
        flight.body.angularDrag = 0;
        // A ball needs no more room when it spins.
        if (thing.name == "ball")
            flight.body.angularVelocity = flight.spin =
                new Vector3(dice.Next(-4, 4), dice.Next(-4, 4), dice.Next(-4, 4));
        flight.text = thing.name + " past a " + how + " " + other.name + " at " + Round(flight.velocity.z) +
                      " m/s with a gap of " + Round(gap) + " m";
        return flight;
    }

    // Also tells how far it reaches along x. The mesh and the tiles are level ground that is set upright.
    private GameObject MakeThing(bool mayBeGround, bool isTrigger, out float reach) {
        string kind = dice.Pick("box", "box", "ball", "capsule", "barrel");
        if (mayBeGround) kind = dice.Pick(kind, kind, "mesh", "tiles");
        var made = new GameObject(kind);
        made.transform.parent = root.transform;
        Quaternion turn = Quaternion.Euler(dice.Next(0, 360), dice.Next(0, 360), dice.Next(0, 360));
        var size = new Vector3(dice.Next(0.1f, 1), dice.Next(0.1f, 1), dice.Next(0.1f, 1));
        Vector3 axis = turn * Vector3.axisY;
        float radius = size.x / 2, across = Mathf.Sqrt(Mathf.Max(1 - axis.x * axis.x, 0));
        switch (kind) {
            case "box":
                Add<BoxCollider>(made).size = size;
                reach = (Mathf.Abs((turn * Vector3.axisX).x) * size.x + Mathf.Abs(axis.x) * size.y +
                         Mathf.Abs((turn * Vector3.axisZ).x) * size.z) / 2;
                break;
            case "ball": Add<SphereCollider>(made).radius = reach = radius; break;
            case "capsule":
                var capsule = Add<CapsuleCollider>(made);
                capsule.radius = radius;
                capsule.height = size.x + size.y;
                reach = radius + Mathf.Abs(axis.x) * size.y / 2;
                break;
            case "barrel":
                Meshes.AddCollider(made, Meshes.Round(radius, size.y, radius), true);
                reach = across * radius + Mathf.Abs(axis.x) * size.y / 2;
                break;
            case "mesh":
                Meshes.AddCollider(made, Meshes.Sheet(8, dice.Pick(1, 5, 20)), false);
                turn = Quaternion.Euler(0, 0, -90);
                reach = 0;
                break;
            default:
                for (int i = 0; i < 8; ++i) {
                    var tile = new GameObject("Tile");
                    tile.transform.parent = made.transform;
                    tile.transform.localPosition = new Vector3(0, -0.25f, i - 3.5f);
                    Add<BoxCollider>(tile).size = new Vector3(8, 0.5f, 1);
                }
                turn = Quaternion.Euler(0, 0, -90);
                reach = 0;
                break;
        }
        made.transform.rotation = turn;
        foreach (Collider collider in made.FindComponentsInHierarchy(typeof(Collider)))
            collider.isTrigger = isTrigger;
        return made;
    }

    private static T Add<T>(GameObject to) where T : Collider => (T)to.AddComponent(typeof(T));

    private class Flight {
        public string text;
        // The other body, if it can be pushed.
        public Rigidbody body, other;
        public Vector3 velocity, spin;
        public TouchCounter touches;
    }
}

public class TouchCounter : MonoBehaviour {
    public int count;

    private void OnCollisionEnter(Collision collision) => ++count;
    private void OnTriggerEnter(Collider other) => ++count;
}
