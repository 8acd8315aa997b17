using OrvelEngine;
using static Figures;
using static Mechanics;

// A roller is a capsule that lies across its way, a slider one that lies along it. A doll is three
// of these in a row.
enum Kind { Ball, Roller, Slider, Crate, Doll, Car, Character }

// The way of something over curved ground, or the mirror image of it, whose places and velocities are turned
// back.
abstract class Ride {
    // The first thing that mechanics does not allow, or null.
    public string failure;
    public bool isOver;
    public Vector3 position;
    // In metres, since the start.
    public float way;

    protected readonly Kind kind;
    protected readonly Ground ground;
    protected readonly Surface surface;
    // Half the thickness of what rides, in metres.
    protected readonly float size;
    // With which it sets out.
    protected readonly float speed;
    protected readonly Vector3 direction;
    protected readonly float friction, step;
    protected readonly PhysicMaterial material;
    protected readonly Vector3 origin;
    protected readonly bool isMirrored;

    // In m/s, and in seconds.
    private const float kFastest = 20, kLongest = 5;
    private readonly GameObject root = new GameObject("Ride");
    // In degrees.
    private readonly float heading;
    private float time;

    protected Ride(Dice dice, Kind kind, Vector3 origin, bool isMirrored) {
        this.kind = kind;
        this.isMirrored = isMirrored;
        step = Time.fixedDeltaTime;
        size = 0.05f * Mathf.Pow(40, dice.Next(0, 1));
        float radius = size * dice.Next(4, 20) * (isRound ? 1 : 3);
        ground = new Ground(dice, radius);
        surface = ground.surface;
        // At this speed things leave a crest. Characters never do.
        float flying = Mathf.Sqrt(kGravity * radius);
        speed = flying * (kind == Kind.Character ? 0.4f : dice.Next(0.2f, 3));
        speed = Mathf.Min(speed, Mathf.Min(kFastest, 0.2f * radius / step));
        heading = kind == Kind.Roller || kind == Kind.Car ? 0 : dice.Pick(0, 15, 30);
        direction = Quaternion.Euler(0, heading, 0) * Vector3.axisZ;
        friction = dice.Pick(0, 0.3f, 0.6f);
        material = new PhysicMaterial { dynamicFriction = friction, staticFriction = friction };
        // The image has a place of its own.
        this.origin = isMirrored ? origin + Vector3.axisX * 100 * radius : origin;
        ground.Build(Place("Ground", Vector3.zero), isMirrored).material = material;
        position = new Vector3(0, size + ground.sag, surface.form == Form.Ramp ? -3 * radius : 0);
    }

    // Others may tumble either way.
    public bool isPredictable => kind == Kind.Ball && !ground.isTerrain;
    protected bool isRound => kind == Kind.Ball || kind == Kind.Roller;

    // Called after each physics step.
    public void Advance() {
        time += step;
        Vector3 last = position;
        Measure();
        isOver = time > kLongest || ground.IsBeyond(position);
        if (!isOver) Check(last);
    }

    public void Destroy() => OrvelEngine.Object.DestroyImmediate(root);

    public override string ToString() =>
        "[" + kind + " of " + Round(size) + " m, " + Round(speed) + " m/s at " + heading +
        " degrees, friction " + friction + ", step " + Round(step) + " s, " + ground + "]";

    protected abstract void Measure();
    protected abstract void Check(Vector3 last);

    protected void Report(string check, string figures) {
        // The first fault has others for its consequence.
        if (isOver) return;
        failure = check + ": " + figures + " after " + Round(time) + " s at " + Round(position) + " " + this;
        isOver = true;
    }

    protected GameObject Place(string name, Vector3 at) {
        var made = new GameObject(name);
        made.transform.parent = root.transform;
        made.transform.position = origin + Mirror(at);
        return made;
    }

    protected Vector3 Mirror(Vector3 v) => isMirrored ? new Vector3(-v.x, v.y, v.z) : v;
    protected Vector3 ToLocal(Vector3 world) => Mirror(world - origin);
}
