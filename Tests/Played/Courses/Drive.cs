using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// A car that drives over hills, kerbs, loose slabs and stones, stops and rests.
class Drive : Trip {
    private readonly Vehicle car;
    private readonly Rigidbody body;
    private readonly float speed, goal, highest;
    private readonly List<Rigidbody> loose = new List<Rigidbody>();
    private string pieces = "";
    private float farthest, farthestTime, parked, fastest;
    private Vector3 rest, way, place;

    public Drive(Dice dice, Site site) : base(dice, site, 10) {
        float unit = course.unit;
        speed = dice.Next(0.8f, 4) * Mathf.Sqrt(course.gravity * unit);
        course.Append(14 * unit, 0);
        for (int count = dice.NextInt(1, 5); count > 0; --count) {
            AddPiece();
            course.Append(dice.Next(3, 6) * unit, 0);
        }
        goal = course.end.z;
        // It may have to stop on a slope.
        course.Append(25 * unit, dice.Pick(0, 0, 1) * dice.Next(-4, 4) * unit);
        course.Build();
        isChaotic = loose.Count > 0;
        highest = (loose.Count > 0 ? 1.2f : 0.8f) * unit;
        car = new Vehicle(dice, course, new Vector3(dice.Next(-1, 1) * unit, 0.05f * unit, 10 * unit));
        car.AddLoad();
        body = car.body;
        farthest = 10 * unit;
        place = body.position;
    }

    private void AddPiece() {
        float unit = course.unit, z = course.end.z, y = course.end.y;
        string kind = dice.Pick("hill", "kerb", "kerb", "slab", "stones", "seesaw", "");
        pieces += " " + kind;
        if (kind == "hill") {
            float length = dice.Next(3, 8) * unit,
                  rise = length * dice.Next(0.03f, 0.17f) * dice.Pick(1, -1);
            course.Append(length, rise);
            course.Append(dice.Next(3, 6) * unit, 0);
            course.Append(length, -rise);
        } else if (kind == "kerb") {
            float rise = dice.Next(0.03f, 0.2f) * unit;
            course.Append(0, rise);
            course.Append(dice.Pick(0.3f, 1, 6) * unit, 0);
            course.Append(0, -rise);
        } else if (kind == "slab") {
            float thickness = dice.Next(0.03f, 0.25f) * unit, length = dice.Next(1, 4) * unit;
            course.Append(length, 0);
            AddLoose(new Vector3(0, y + thickness / 2, z + length / 2),
                     new Vector3(4 * unit, thickness, length), 1);
        } else if (kind == "stones") {
            course.Append(5 * unit, 0);
            for (int i = dice.NextInt(3, 12); i > 0; --i) {
                var size =
                    new Vector3(dice.Next(0.1f, 0.5f), dice.Next(0.05f, 0.2f), dice.Next(0.1f, 0.5f)) *
                    unit;
                AddLoose(new Vector3(dice.Next(-1.5f, 1.5f) * unit, y + size.y / 2,
                                     z + (i % 6 + 0.5f) * 0.8f * unit),
                         size, 0.1f);
            }
        } else if (kind == "seesaw") {
            course.Append(8 * unit, 0);
            float rise = dice.Next(0.2f, 0.5f) * unit;
            var at = new Vector3(0, y + rise, z + 4 * unit);
            Rigidbody plank = AddLoose(at, new Vector3(4, 0.1f, 6) * unit, 0.8f);
            plank.transform.rotation =
                course.site.turn *
                Quaternion.Euler(-Mathf.Asin((rise - 0.05f * unit) / (3 * unit)) * kRadian, 0, 0);
            var hinge = (HingeJoint)plank.gameObject.AddComponent(typeof(HingeJoint));
            hinge.anchor = Vector3.zero;
            hinge.axis = Vector3.axisX;
        }
    }

    // As heavy as a car at most, by its share.
    private Rigidbody AddLoose(Vector3 center, Vector3 size, float share) {
        var made = (Rigidbody)course.AddBox("Loose", center, size).AddComponent(typeof(Rigidbody));
        made.mass = dice.Next(0.05f, 1) * share * 1000 * Mathf.Pow(course.unit / course.site.scale, 3);
        loose.Add(made);
        return made;
    }

    public override string ToString() => base.ToString() + "," + pieces + ", " + Round(speed) + " m/s" +
                                         (car.load == "" ? "]" : ", " + car.load + "]");

    public override void Move() {
        Vector3 at = course.ToLocal(body.position),
                ahead = Quaternion.Inverse(course.site.turn) * body.transform.worldAxisZ;
        float now = body.velocity.length,
              limit = 0.25f * course.gravity * car.wheelbase / Mathf.Max(now * now, 0.01f) * kRadian;
        float wanted = Mathf.Atan2(-at.x, Mathf.Max(4 * course.unit, now)) - Mathf.Atan2(ahead.x, ahead.z);
        float steering = Mathf.Clamp(wanted * kRadian, -Mathf.Min(20, limit), Mathf.Min(20, limit));
        if (arrival > 0)
            car.Drive(0, 0.7f, steering);
        else
            car.Drive(now < speed ? 0.4f : 0, 0, steering);
    }

    public override void Check() {
        float unit = course.unit, small = 0.01f + 0.02f * unit;
        Vector3 at = course.ToLocal(body.position), v = Quaternion.Inverse(course.site.turn) * body.velocity;
        float up = (body.rotation * Vector3.axisY).y,
              ground = course.GetHeight(at.z - car.size.z / 2, at.z + car.size.z / 2);
        float above = at.y - car.size.y / 2 - car.clearance - ground;
        if (above > highest) Report("thrown", "up by " + Round(above) + " m at " + Round(at));
        if (up < 0.6f) Report("overturns", "at " + Round(at));
        if (at.y < course.GetHeight(at.z) + small)
            Report("sinks", "at " + Round(at) + " to " + Round(at.y - course.GetHeight(at.z)) + " m");
        if (Mathf.Abs(at.x) > course.width / 2) Report("strays", "to " + Round(at));
        float parted = car.GetPartedHitch();
        if (parted > 0.03f + 0.05f * unit) Report("joint", "parts by " + Round(parted) + " m");
        if (car.attached) {
            float gap = Vector3.Distance(body.transform.InverseTransformPoint(car.attached.position),
                                         car.attachedPlace);
            if (gap > 0.03f + 0.05f * unit) Report("load", "is off its place by " + Round(gap) + " m");
        }
        foreach (Rigidbody stone in loose)
            if (stone.velocity.length > 3 * speed + 2 * Mathf.Sqrt(course.gravity * unit))
                Report("flings", "a loose thing at " + Round(stone.velocity.length) + " m/s");
        CheckMovement(v.length);

        if (at.z > farthest + 0.01f * speed * step) {
            farthest = at.z;
            farthestTime = time;
        }
        // The first fault has others for its consequence.
        if (failures.Count > 0) {
            isOver = true;
            return;
        }
        if (arrival == 0) {
            if (at.z > goal)
                arrival = time;
            else if (time - farthestTime > 4)
                Report("stuck", "at " + Round(at) + " on the way to " + Round(goal));
            float due = (goal - 10 * unit) / speed + speed / (0.3f * course.gravity);
            if (time > 1.5f * due + 1)
                Report("slow", "is still at " + Round(at) + " on the way to " + Round(goal) +
                                   ", which takes " + Round(due) + " s");
            return;
        }
        CheckRest(at, v.length);
    }

    private void CheckMovement(float now) {
        way += body.velocity * step;
        fastest = Mathf.Max(fastest, now);
        if (Mathf.RoundAsInt(time / step) % Mathf.IntAbove(0.5f / step) != 0) return;
        Vector3 off = body.worldCenterOfMass - place - way;
        // Wheels are lifted onto kerbs.
        off.y = 0;
        if (time > 0.6f && off.length > 0.05f + 0.15f * course.unit + 0.1f * way.length + fastest * step)
            Report("velocity",
                   "says " + Round(way) + ", it moves by " + Round(body.worldCenterOfMass - place));
        way = Vector3.zero;
        fastest = 0;
        place = body.worldCenterOfMass;
    }

    // It stops, sways a little, and stands.
    private void CheckRest(Vector3 at, float now) {
        float pace = Mathf.Sqrt(course.gravity * course.unit), stopping = speed / (0.4f * course.gravity) + 3;
        if (time < arrival + stopping) return;
        if (parked == 0) {
            rest = at;
            end = at;
            if (now > 0.02f * pace)
                Report("restless",
                       "moves at " + Round(now) + " m/s after braking for " + Round(stopping) + " s");
        }
        parked += step;
        if (parked < 3) return;
        isOver = true;
        float crept = Vector3.Distance(at, rest);
        if (crept > 0.005f + 0.002f * course.unit)
            Report("restless", "creeps by " + Round(crept) + " m with its brakes on");
    }
}
