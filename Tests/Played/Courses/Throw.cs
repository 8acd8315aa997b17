using OrvelEngine;
using static Figures;

// Somebody picks a thing up, carries it as his kinematic child, turns and throws it.
class Throw : Trip {
    private readonly CharacterController carrier;
    private readonly Rigidbody thing;
    private readonly Vector3 held;
    private readonly float speed, turning, carried, radius;
    private readonly int way;
    private Vector3 last, start, velocity, rest;
    private float thrown;

    public Throw(Dice dice, Site site) : base(dice, site, 40) {
        float unit = course.unit;
        course.Append(40 * unit, 0);
        course.Build();
        GameObject made =
            course.Place("Carrier", new Vector3(0, 0.95f * unit, 20 * unit), Quaternion.identity);
        carrier = (CharacterController)made.AddComponent(typeof(CharacterController));
        carrier.height = 1.8f * unit;
        carrier.radius = 0.3f * unit;
        carrier.stepOffset = 0.3f * unit;
        speed = dice.Next(0, 1.5f) * Mathf.Sqrt(course.gravity * unit);
        turning = dice.Next(-90, 90);
        carried = dice.Next(0.5f, 2);
        Vector3 size =
            new Vector3(dice.Next(0.1f, 0.6f), dice.Next(0.1f, 0.6f), dice.Next(0.1f, 0.6f)) * unit;
        radius = size.length / 2;
        held = new Vector3(0, dice.Next(-0.3f, 0.6f) * unit, 0.4f * unit + radius);
        GameObject crate;
        if (dice.Chance(0.5f)) {
            crate = course.Place("Ball", new Vector3(0, radius, 22 * unit), Quaternion.identity);
            ((SphereCollider)crate.AddComponent(typeof(SphereCollider))).radius = radius;
        } else {
            crate = course.AddBox("Crate", new Vector3(0, size.y / 2, 22 * unit), size);
        }
        thing = (Rigidbody)crate.AddComponent(typeof(Rigidbody));
        thing.mass = dice.Pick(0.2f, 1, 20);
        thing.angularDrag = 1;
        way = dice.NextInt(0, 3);
    }

    public override string ToString() => base.ToString() + ", carried at " + Round(speed) +
                                         " m/s, thrown in way " + way + "]";

    public override void Move() {
        Transform place = carrier.transform;
        if (time < 0.3f) return;
        if (thrown == 0) {
            if (!thing.isKinematic) {
                thing.isKinematic = true;
                thing.transform.parent = place;
                thing.transform.localPosition = held;
                thing.transform.localRotation = Quaternion.identity;
            }
            last = place.position;
            place.Rotate(0, turning * step, 0);
            carrier.SimpleMove(place.worldAxisZ * speed);
            if (time > carried + 0.3f) Release(place);
        } else {
            carrier.SimpleMove(Vector3.zero);
        }
    }

    private void Release(Transform place) {
        thing.transform.parent = course.root.transform;
        thing.isKinematic = false;
        thrown = time;
        start = thing.transform.position;
        velocity = place.worldAxisZ * (speed + 1.5f * Mathf.Sqrt(course.gravity * course.unit)) +
                   Vector3.axisY * Mathf.Sqrt(course.gravity * course.unit);
        if (way == 0)
            thing.velocity = velocity;
        else if (way == 1)
            thing.AddForce(velocity, ForceMode.VelocityChange);
        else
            thing.AddForce(velocity * thing.mass, ForceMode.Impulse);
    }

    public override void Check() {
        float unit = course.unit, small = 0.01f + 0.02f * unit;
        Vector3 at = course.ToLocal(thing.position);
        if (time > 0.6f && thrown == 0) {
            float off = Vector3.Distance(carrier.transform.InverseTransformPoint(thing.position), held);
            if (off > small + speed * step) Report("load", "is off its place by " + Round(off) + " m");
            float moved = Vector3.Distance(carrier.transform.position, last);
            if (Mathf.Abs(moved - speed * step) > 0.002f + 0.05f * speed * step)
                Report("held back", "moves by " + Round(moved) + " m in a step for " + Round(speed * step));
        }
        float flight = time - thrown;
        if (thrown > 0 && at.y > radius + small && rest == Vector3.zero) {
            Vector3 expected =
                start + velocity * flight - Vector3.axisY * course.gravity * flight * flight / 2;
            float off = Vector3.Distance(thing.position, expected);
            if (off > small + 0.02f * velocity.length * flight + course.gravity * step * flight)
                Report("flight", "is off by " + Round(off) + " m, at " + Round(at));
        } else if (thrown > 0 && rest == Vector3.zero) {
            rest = at;
        }
        bool isOnGround = Mathf.Abs(at.x) < 19 * unit && Mathf.Abs(at.z - 20 * unit) < 19 * unit;
        if (isOnGround && at.y < 0) Report("sinks", "to " + Round(at));
        if (failures.Count == 0 && (thrown == 0 || flight < 6)) return;
        isOver = true;
        arrival = time;
        end = rest;
    }
}
