using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// A character who walks over stairs, ramps, sills and through doors, straight on or along a wall.
class Walker : Trip {
    private enum Style { Simple, Fall, Press, Twice }

    private readonly CharacterController body;
    private readonly Transform place;
    private readonly Style style;
    private readonly float radius, height, stepOffset, slopeLimit, speed, goal;
    // Of his way into a wall on his right, in degrees.
    private readonly float slant;
    private readonly float wall = float.MaxValue;
    // What is too high or too steep for him begins here.
    private readonly float barrier = float.MaxValue;
    // Where he heads for, from a place on.
    private readonly List<Vector3> lanes = new List<Vector3>();
    // What he passes has to stay where it is.
    private readonly List<Transform> left = new List<Transform>();
    private readonly List<Vector3> leftPlaces = new List<Vector3>();
    private bool hasCrates;
    private float expected, falling, farthest, farthestTime, pushedTime, hovering;
    private int steps, groundedSteps;
    private Vector3 last, way;

    public Walker(Dice dice, Site site) : base(dice, site, 6) {
        float unit = course.unit;
        radius = dice.Next(0.2f, 0.5f) * unit;
        height = Mathf.Max(2 * radius + 0.1f * unit, dice.Next(1.2f, 2.2f) * unit);
        stepOffset = dice.Next(0.15f, 0.5f) * unit;
        slopeLimit = dice.Pick(30, 45, 60, 90);
        speed = dice.Next(0.4f, 2) * Mathf.Sqrt(course.gravity * unit);
        style = (Style)dice.NextInt(0, 4);
        bool isAlongWall = dice.Chance(0.35f);
        if (isAlongWall) {
            slant = dice.Next(5, 50);
            wall = dice.Next(radius + 0.1f * unit, 2 * unit);
        }

        course.Append(3 * unit, 0);
        for (int pieces = dice.NextInt(1, 5); pieces > 0; --pieces) {
            AddPiece(!isAlongWall);
            course.Append(dice.Next(1, 2.5f) * unit, 0);
        }
        goal = course.end.z;
        if (dice.Chance(0.4f)) barrier = goal = AddBarrier();
        course.Append(3 * unit, 0);
        course.Build();
        farthest = unit;
        if (isAlongWall) {
            int parts = dice.NextInt(1, 9);
            float length = course.end.z / parts;
            for (int i = 0; i < parts; ++i)
                course.AddBox("Wall", new Vector3(wall + unit / 2, 0, (i + 0.5f) * length),
                              new Vector3(unit, 100 * unit, length));
        }

        float size = dice.Pick(1, 1, 1, 0.2f, 0.5f, 2, 5);
        bool standsOnPivot = dice.Chance(0.5f);
        float pivot = standsOnPivot ? 0 : height / 2;
        GameObject made =
            course.Place("Walker", new Vector3(0, pivot + 0.05f * unit, unit), Quaternion.identity);
        place = made.transform;
        place.localScale = Vector3.one * size;
        body = (CharacterController)made.AddComponent(typeof(CharacterController));
        body.radius = radius / size;
        body.height = height / size;
        body.center = Vector3.axisY * (height / 2 - pivot) / size;
        body.slopeLimit = slopeLimit;
        body.stepOffset = stepOffset;
        last = place.position;
    }

    // Way is counted by how long it takes.
    private void Append(float length, float rise) {
        if (length > 0 && rise > 0) expected += length * (rise / length) * (rise / length);
        course.Append(length, rise);
    }

    private void AddPiece(bool hasRoom) {
        float unit = course.unit, z = course.end.z, y = course.end.y;
        switch (dice.NextInt(0, hasRoom ? 8 : 4)) {
            case 0:
            case 1:
                float rise = dice.Next(0.2f, 0.95f) * stepOffset,
                      depth = Mathf.Max(1.1f * rise, dice.Next(0.25f, 0.6f) * unit);
                bool isDown = dice.Chance(0.25f);
                for (int count = dice.NextInt(2, 15); count > 0; --count) {
                    Append(0, isDown ? -rise : rise);
                    Append(depth, 0);
                }
                break;
            case 2:
                float slope = Mathf.Tan(dice.Next(5, Mathf.Min(slopeLimit - 4, 50)) / kRadian),
                      length = dice.Next(1, 4) * unit;
                Append(length, dice.Pick(slope, -slope) * length);
                break;
            case 3:
                float sill = dice.Next(0.1f, 0.95f) * stepOffset;
                Append(0, sill);
                Append(dice.Pick(0.05f, 0.2f, 1) * unit, 0);
                Append(0, -sill);
                break;
            case 4:
                float side = dice.Next(-1.5f, 1.5f) * unit, gap = radius + dice.Next(0.05f, 0.3f) * unit,
                      thickness = dice.Next(0.05f, 0.5f) * unit;
                lanes.Add(new Vector3(side, 0, z - 2 * unit));
                Append(2 * unit, 0);
                z += 1.5f * unit;
                foreach (int hand in new[] { -1, 1 })
                    course.AddBox("Jamb", new Vector3(side + hand * (gap + 2 * unit), y + 2 * unit, z),
                                  new Vector3(4 * unit, 4 * unit, thickness));
                course.AddBox("Lintel",
                              new Vector3(side, y + height + dice.Next(0.05f, 0.4f) * unit + unit, z),
                              new Vector3(2 * gap, 2 * unit, thickness));
                break;
            case 5:
                Append(2 * unit, 0);
                float clear = height + dice.Next(0.05f, 0.3f) * unit;
                course.AddBox("Ceiling", new Vector3(0, y + clear + unit / 2, z + unit),
                              new Vector3(course.width, unit, 2 * unit));
                break;
            case 6:
                // He brushes past somebody who stands there.
                Append(2 * unit, 0);
                float other = dice.Next(0.2f, 0.5f) * unit,
                      beside = dice.Next(0.2f, 1) * (radius + other);
                GameObject person = course.Place("Person", new Vector3(beside, y + 0.91f * unit, z + unit),
                                                 Quaternion.identity);
                var standing = (CharacterController)person.AddComponent(typeof(CharacterController));
                standing.height = 1.8f * unit;
                standing.radius = other;
                left.Add(person.transform);
                leftPlaces.Add(person.transform.position);
                lanes.Add(new Vector3(0, 0, z - 2 * unit));
                break;
            default:
                // He climbs over a crate, which stays where it is.
                float top = dice.Next(0.2f, 0.9f) * stepOffset;
                Append(2 * unit, 0);
                var size = new Vector3(dice.Next(1, 3) * unit, top, dice.Next(0.5f, 1.5f) * unit);
                GameObject crate = course.AddBox("Crate", new Vector3(0, y + top / 2, z + unit), size);
                var loose = (Rigidbody)crate.AddComponent(typeof(Rigidbody));
                loose.mass = dice.Pick(5, 50, 500);
                hasCrates = true;
                left.Add(crate.transform);
                leftPlaces.Add(crate.transform.position);
                lanes.Add(new Vector3(dice.Next(-1, 1) * unit, 0, z - unit));
                break;
        }
    }

    private float AddBarrier() {
        float start = course.end.z;
        if (slopeLimit < 80 && dice.Chance(0.5f)) {
            float slope = Mathf.Tan(dice.Next(slopeLimit + 5, 80) / kRadian);
            course.Append(3 * course.unit / slope, 3 * course.unit);
        } else {
            course.Append(0, dice.Next(1.2f, 1.9f) * stepOffset + 0.02f * course.unit);
        }
        return start;
    }

    public override string ToString() => base.ToString() + ", " + style + ", radius " + Round(radius) +
                                         ", height " + Round(height) + ", step offset " + Round(stepOffset) +
                                         ", limit " + slopeLimit + ", " + Round(speed) + " m/s" +
                                         (slant > 0 ? ", " + Round(slant) + " degrees into a wall]" : "]");

    private Vector3 GetFeet() {
        Vector3 at =
            course.ToLocal(place.position + Vector3.MultiplyComponents(place.lossyScale, body.center));
        return at - Vector3.axisY * height / 2;
    }

    private Vector3 GetHeading() {
        Vector3 at = GetFeet();
        if (slant > 0) return Quaternion.Euler(0, slant, 0) * Vector3.axisZ;
        float lane = 0;
        foreach (Vector3 other in lanes)
            if (at.z > other.z) lane = other.x;
        return Vector3.Normalize(new Vector3(lane - at.x, 0, course.unit));
    }

    public override void Move() {
        Vector3 wanted = course.site.turn * GetHeading() * speed;
        last = place.position;
        switch (style) {
            case Style.Simple: body.SimpleMove(wanted); break;
            case Style.Press: body.Move((wanted - Vector3.axisY * course.gravity * 0.3f) * step); break;
            default:
                if (body.isGrounded) falling = 0;
                falling += course.gravity * step;
                if (style == Style.Twice) {
                    body.Move(wanted * step);
                    body.Move(Vector3.negativeAxisY * falling * step);
                } else {
                    body.Move((wanted - Vector3.axisY * falling) * step);
                }
                break;
        }
    }

    public override void Check() {
        float unit = course.unit, small = 0.01f + 0.01f * unit;
        Vector3 feet = GetFeet(), moved = place.position - last;
        way += moved;
        if (Mathf.RoundAsInt(time / step) % Mathf.IntAbove(0.5f / step) == 0) {
            // He may slide off an edge.
            float far = new Vector3(way.x, 0, way.z).length, asked = speed * step * Mathf.IntAbove(0.5f / step);
            if (far > 1.2f * asked + radius)
                Report("fast", "moves by " + Round(far) + " m for " + Round(asked));
            way = Vector3.zero;
        }
        float below = course.GetHeight(feet.z) - feet.y;
        if (below > small) Report("sinks", "by " + Round(below) + " m at " + Round(feet));
        float above = feet.y - course.GetHeight(feet.z - radius, feet.z + radius);
        hovering = body.isGrounded && above > small && !hasCrates ? hovering + step : 0;
        if (hovering > 0.15f) Report("hovers", "at " + Round(above) + " m at " + Round(feet));
        bool isLevel = course.GetHeight(feet.z - radius) == course.GetHeight(feet.z + radius);
        if (isLevel && Mathf.Abs(above) < small) {
            ++steps;
            if (body.isGrounded) ++groundedSteps;
        }
        if (style != Style.Twice &&
            Vector3.Distance(body.velocity * step, moved) > 0.001f + 0.01f * moved.length)
            Report("velocity",
                   "is " + Round(body.velocity) + ", but he moves by " + Round(moved / step) + " m/s");
        if (wall < float.MaxValue && feet.x > wall - radius + small)
            Report("enters", "the wall by " + Round(feet.x + radius - wall) + " m");

        if (feet.z > farthest + 0.1f * speed * step) {
            farthest = feet.z;
            farthestTime = time;
        }
        if (barrier < float.MaxValue && feet.z > barrier - radius - 0.3f * unit) {
            float climbed = feet.y - course.GetHeight(barrier - 0.01f * unit);
            // He may come flying.
            if (pushedTime == 0 && climbed > small) {
                isOver = true;
                return;
            }
            pushedTime += step;
            if (climbed > stepOffset + 0.1f * unit || feet.z > barrier + 2 * radius)
                Report("climbs", Round(climbed) + " m up what is above his limit, at " + Round(feet));
            if (pushedTime > 2) Finish();
        } else if (feet.z > goal) {
            Finish();
        } else if (time - farthestTime > 1.5f) {
            Report("stuck", "at " + Round(feet) + " on the way to " + Round(goal));
            isOver = true;
        }
    }

    private void Finish() {
        isOver = true;
        arrival = time - pushedTime;
        end = GetFeet();
        float due = (goal - course.unit + expected) / speed / Mathf.Cos(slant / kRadian);
        if (arrival > 1.3f * due + 0.5f) Report("slow", "takes " + Round(arrival) + " s for " + Round(due));
        if (groundedSteps < 0.9f * steps - 5)
            Report("grounded", "in " + groundedSteps + " of " + steps + " steps only");
        for (int i = 0; i < left.Count; ++i) {
            float moved = Vector3.Distance(left[i].position, leftPlaces[i]);
            if (moved > 0.02f + 0.02f * course.unit)
                Report("moves", "a " + left[i].name + " by " + Round(moved) + " m");
        }
    }
}
