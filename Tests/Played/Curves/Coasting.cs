using System.Collections.Generic;
using OrvelEngine;
using static Figures;
using static Mechanics;

// What rolls, slides or drives over the ground without any power of its own.
class Coasting : Ride {
    // How far a car at rest presses its springs, in sizes.
    private const float kSpringSag = 0.2f;

    private readonly List<Rigidbody> bodies = new List<Rigidbody>();
    // The mean of all bodies, now and before the last step.
    private Vector3 velocity, lastVelocity;
    // The mean speed into the ground, likewise. The limbs of a doll land one by one.
    private float approach, lastApproach;
    // In J/kg: now, at the start, and the least so far.
    private float energy, startEnergy, leastEnergy;
    // From the ground to the lowest body.
    private float gap;

    // The speed before the last step.
    private float pace;
    // The angle by which the curve and the edge of a facet may have turned it in that step.
    private float turn;
    // With which accelerations the ground falls away below it: by its curve alone, and with the weight.
    private float fall, lift;
    // The greatest acceleration with which the ground has held it up.
    private float strain;

    // After it has left the ground, how high it may be and how fast it may rise.
    private float flight, rise;
    // How fast something round may still slip.
    private float slipping;
    // In J/kg, what friction and facets may have taken so far, and what the edge of a single facet may take.
    private float loss, edgeLoss;

    public Coasting(Dice dice, Kind kind, Vector3 origin, bool isMirrored)
        : base(dice, kind, origin, isMirrored) {
        // In a hollow, the ends of long things have to be above the ground, too.
        float reach = size * (kind == Kind.Doll ? 6 : kind == Kind.Slider ? 2 : kind == Kind.Crate ? 1 : 0);
        position.y += reach * reach / surface.radius;
        flight = position.y - size;
        if (kind == Kind.Doll) {
            for (int i = -1; i <= 1; ++i) AddBody(position + Vector3.axisZ * 4 * size * i);
        } else {
            AddBody(position);
        }
        if (kind == Kind.Car)
            foreach (float x in new[] { -1.5f, 1.5f })
                foreach (float z in new[] { -2.2f, 2.2f }) AddWheel(new Vector3(x, -0.4f, z) * size);
        Measure();
        startEnergy = leastEnergy = energy;
    }

    // The acceleration with which the ground holds it up.
    private float press => Mathf.Max(0, -lift);

    private void AddBody(Vector3 at) {
        GameObject made = Place(kind.ToString(), at);
        AddCollider(made).material = material;
        var body = (Rigidbody)made.AddComponent(typeof(Rigidbody));
        body.maxAngularVelocity = 1000;
        body.angularDrag = 0;
        body.velocity = Mirror(direction * speed);
        if (isRound && friction > 0)
            body.angularVelocity = Vector3.Cross(Vector3.axisY, body.velocity) / size;
        if (bodies.Count > 0) {
            var joint = (CharacterJoint)made.AddComponent(typeof(CharacterJoint));
            joint.anchor = Vector3.negativeAxisZ * 2 * size;
            joint.connectedBody = bodies[bodies.Count - 1];
        }
        bodies.Add(body);
    }

    private Collider AddCollider(GameObject to) {
        if (kind == Kind.Ball) {
            var ball = (SphereCollider)to.AddComponent(typeof(SphereCollider));
            ball.radius = size;
            return ball;
        }
        if (kind == Kind.Crate || kind == Kind.Car) {
            var box = (BoxCollider)to.AddComponent(typeof(BoxCollider));
            box.size = (kind == Kind.Car ? new Vector3(3, 1, 6) : new Vector3(2, 2, 2)) * size;
            return box;
        }
        var capsule = (CapsuleCollider)to.AddComponent(typeof(CapsuleCollider));
        capsule.direction = kind == Kind.Roller ? 0 : 2;
        capsule.radius = size;
        capsule.height = 4 * size;
        return capsule;
    }

    private void AddWheel(Vector3 at) {
        GameObject made = Place("Wheel", position + at);
        made.transform.parent = bodies[0].transform;
        var wheel = (WheelCollider)made.AddComponent(typeof(WheelCollider));
        float load = bodies[0].mass / 4, weight = kGravity * load, stiffness = weight / (kSpringSag * size);
        float slip = Mathf.Sqrt(kGravity * size);
        wheel.radius = wheel.suspensionDistance = 0.4f * size;
        wheel.mass = bodies[0].mass / 100;
        float damping = Mathf.Sqrt(stiffness * load);
        wheel.suspensionSpring = new JointSpring { spring = stiffness, damper = damping };
        wheel.forwardFriction = wheel.sidewaysFriction =
            new WheelFrictionCurve { extremumSlip = 0.3f * slip, extremumValue = weight, asymptoteSlip = slip,
                                     asymptoteValue = weight, stiffnessFactor = 1 };
    }

    protected override void Measure() {
        lastVelocity = velocity;
        lastApproach = approach;
        position = velocity = Vector3.zero;
        energy = approach = 0;
        gap = float.MaxValue;
        foreach (Rigidbody body in bodies) {
            Vector3 at = ToLocal(body.position), own = Mirror(body.velocity);
            gap = Mathf.Min(gap, surface.GetGap(at) - size);
            position += at / bodies.Count;
            velocity += own / bodies.Count;
            approach += Mathf.Max(0, -Vector3.Dot(own, surface.GetNormal(at))) / bodies.Count;
            energy += GetEnergy(body, origin) / body.mass / bodies.Count;
        }
    }

    // Limits are what mechanics says, a share more, and some centimetres or cm/s for the solver.
    protected override void Check(Vector3 lastPosition) {
        way += Vector3.Distance(position, lastPosition);
        Predict(lastPosition);
        // This also finds places that are not numbers.
        if (!(gap > -0.02f - 0.3f * size - 2 * ground.sag)) Report("sinks", "by " + Round(-gap) + " m");
        CheckJolt();

        Vector3 normal = surface.GetNormal(position);
        bool isNear = gap < 0.01f + 0.02f * size + ground.sag;
        float slip = isRound ? GetSlip(normal) : pace;
        CheckFlight(isNear, Vector3.Dot(velocity, normal));
        CheckGain();
        CheckLoss(slip);
        if (isRound) CheckSlip(isNear, slip);
    }

    private void Predict(Vector3 lastPosition) {
        Vector3 normal = surface.GetNormal(lastPosition);
        pace = lastVelocity.length;
        fall = surface.GetFall(lastPosition, lastVelocity);
        lift = fall - kGravity * normal.y;
        turn = ground.angle + Mathf.Abs(fall) * step / Mathf.Max(pace, 0.01f);
    }

    private void CheckJolt() {
        float jolt = (velocity - lastVelocity).length;
        float push = lastApproach + 1.3f * pace * turn + kGravity * step;
        float allowed = (1 + friction) * push + 0.1f + 0.03f * pace;
        if (jolt > allowed)
            Report("jolt",
                   "of " + Round(jolt) + " m/s at " + Round(pace) + " m/s, allowed " + Round(allowed));
    }

    private void CheckFlight(bool isNear, float leaving) {
        rise = isNear ? Mathf.Max(0, leaving) : rise + lift * step;
        flight = isNear ? Mathf.Max(0, gap) : flight + rise * step;
        if (flight < 0) flight = rise = 0;
        // On crests it flies off the edges of facets. What is long may stand on end.
        float hop = surface.hasCrests ? pace * pace * turn * turn / kGravity : 0;
        float end = (kind == Kind.Ball ? 0.05f : kind == Kind.Car ? 3 : 1.5f) * size;
        float allowed = 1.3f * flight + 1.5f * ground.sag + hop + end + 0.03f;
        if (gap > allowed) Report("thrown", "up by " + Round(gap) + " m, allowed " + Round(allowed));
    }

    private void CheckGain() {
        // What was pressed into the ground is lifted out of it. Springs and wheels give back what they took.
        strain = Mathf.Max(strain, kGravity + press);
        float allowed = strain * (0.02f + 0.05f * size) + 0.02f * pace * pace;
        if (kind == Kind.Car) allowed += strain * kSpringSag * size + 0.02f * speed * speed;
        float gained = energy - leastEnergy;
        if (gained > allowed) Report("gains", Round(gained) + " J/kg, allowed " + Round(allowed));
        leastEnergy = Mathf.Min(leastEnergy, energy);
    }

    private void CheckLoss(float slip) {
        float rubbing = friction * press * slip, turning = 0.7f * Mathf.Abs(fall) * pace * turn;
        loss += lastApproach * lastApproach + (rubbing + turning) * step;
        edgeLoss = Mathf.Max(edgeLoss, pace * pace * turn * (turn / 2 + friction));
        float lost = startEnergy - energy;
        float allowed = 1.5f * loss + 1.2f * edgeLoss;
        allowed += 0.03f * speed * speed + kGravity * (0.02f + 0.1f * size);
        if (lost > allowed)
            Report("brakes", "loses " + Round(lost) + " J/kg, allowed " + Round(allowed));
    }

    private void CheckSlip(bool isNear, float slip) {
        bool isHeld = isNear && friction * press > 0.6f * kGravity;
        slipping = isHeld ? Mathf.Max(0, slipping - 0.5f * friction * press * step) : slip;
        float allowed = slipping + 0.3f + pace * (0.2f + turn);
        if (slip > allowed) Report("slips", "at " + Round(slip) + " m/s, allowed " + Round(allowed));
    }

    // The speed at which something round rubs along the ground.
    private float GetSlip(Vector3 normal) {
        // A mirrored spin turns the other way.
        Vector3 spin = Mirror(bodies[0].angularVelocity) * (isMirrored ? -1 : 1);
        return Vector3.RemoveProjection(normal, velocity - Vector3.Cross(spin, normal * size)).length;
    }
}
