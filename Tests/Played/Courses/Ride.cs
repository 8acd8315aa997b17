using OrvelEngine;
using static Figures;

// Somebody who stands or walks on a platform that moves, turns and rises.
class Ride : Trip {
    private readonly Rigidbody platform;
    private readonly Transform rider;
    private readonly CharacterController character;
    private readonly Rigidbody crate;
    private readonly string kind;
    private readonly bool usesTransform;
    private readonly Vector3 way;
    private readonly float pace, spin, thickness;
    private Vector3 walk, expected;
    private int groundedSteps, steps;

    public Ride(Dice dice, Site site) : base(dice, site, 1) {
        float unit = course.unit;
        kind = dice.Pick("character", "character who walks", "character without a parent", "crate",
                           "kinematic crate");
        thickness = dice.Next(0.1f, 1) * unit;
        GameObject floor = course.AddBox("Platform", Vector3.negativeAxisY * thickness / 2,
                                         new Vector3(8 * unit, thickness, 8 * unit));
        platform = (Rigidbody)floor.AddComponent(typeof(Rigidbody));
        platform.isKinematic = true;
        // It swings to and fro.
        pace = dice.Next(0.3f, 1.5f) * Mathf.Sqrt(course.gravity / unit) / 3;
        float most = course.gravity / pace / pace;
        way =
            new Vector3(dice.Next(-0.15f, 0.15f), dice.Next(0, 0.3f), dice.Next(-0.15f, 0.15f)) * most;
        spin = dice.Pick(0, 0, 1) * dice.Next(-0.3f, 0.3f) * pace * kRadian;
        if (kind == "character without a parent") {
            // It sinks slowly enough for him to follow.
            way = Vector3.axisY * dice.Next(0, 0.5f) * Mathf.Sqrt(course.gravity * unit) / pace;
            spin = 0;
        } else if (kind != "crate") {
            usesTransform = dice.Chance(0.5f);
        }
        var at = new Vector3(dice.Next(-1, 1), 0, dice.Next(-1, 1)) * unit;
        if (kind.StartsWith("character")) {
            GameObject made = course.Place("Rider", at + Vector3.axisY * 0.92f * unit, Quaternion.identity);
            character = (CharacterController)made.AddComponent(typeof(CharacterController));
            character.height = 1.8f * unit;
            character.radius = dice.Next(0.2f, 0.5f) * unit;
            character.stepOffset = 0.3f * unit;
            rider = made.transform;
            if (kind == "character who walks")
                walk = Quaternion.Euler(0, dice.Next(0, 360), 0) * Vector3.axisZ * 0.3f *
                       Mathf.Sqrt(course.gravity * unit);
        } else {
            var size =
                new Vector3(dice.Next(0.5f, 1.5f), dice.Next(0.3f, 1), dice.Next(0.5f, 1.5f)) * unit;
            GameObject made = course.AddBox("Crate", at + Vector3.axisY * size.y / 2, size);
            crate = (Rigidbody)made.AddComponent(typeof(Rigidbody));
            crate.isKinematic = kind != "crate";
            rider = made.transform;
        }
        if (kind != "crate" && kind != "character without a parent") rider.parent = floor.transform;
        expected = floor.transform.InverseTransformPoint(rider.position);
    }

    public override string ToString() => "[" + kind + " on a platform, unit " + Round(course.unit) +
                                         " m, step " + Round(step) + " s" + course.site.name + ", by " +
                                         Round(way) + " m, turns by " + Round(spin) + " degrees/s" +
                                         (usesTransform ? ", moved by its transform]" : "]");

    public override void Move() {
        float swing = (1 - Mathf.Cos(pace * time)) / 2;
        Vector3 position = course.ToWorld(way * swing - Vector3.axisY * thickness / 2);
        Quaternion rotation = course.site.turn * Quaternion.Euler(0, spin * time, 0);
        if (usesTransform) {
            platform.transform.position = position;
            platform.transform.rotation = rotation;
        } else {
            platform.MovePosition(position);
            platform.MoveRotation(rotation);
        }
        if (!character) return;
        // He turns back before he gets to the edge.
        if (expected.length > 3 * course.unit && Vector3.Dot(expected, walk) > 0) walk = -walk;
        character.SimpleMove(platform.transform.rotation * walk);
        if (time > 0.5f)
            expected += walk * step;
        else
            expected = platform.transform.InverseTransformPoint(rider.position);
    }

    public override void Check() {
        Vector3 at = platform.transform.InverseTransformPoint(rider.position);
        if (time > 0.5f) {
            ++steps;
            if (character && character.isGrounded) ++groundedSteps;
            // He moves before the platform does.
            float lag = walk.length + (kind == "character without a parent" ? way.y * pace / 2 : 0);
            float off = Vector3.Distance(at, expected),
                  allowed = 0.02f + 0.05f * course.unit + 2 * lag * step;
            if (off > allowed)
                Report("left behind",
                       "is at " + Round(at) + " on the platform instead of " + Round(expected));
        }
        if (failures.Count == 0 && time < 8) return;
        isOver = true;
        arrival = time;
        end = at;
        if (character && failures.Count == 0 && groundedSteps < 0.9f * steps)
            Report("grounded", "in " + groundedSteps + " of " + steps + " steps only");
    }
}
