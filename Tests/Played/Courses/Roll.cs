using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// A ball that is steered over tiles, low sills and slopes, and then braked.
class Roll : Trip {
    private enum Steering { Torque, Force, Velocity }

    private readonly Rigidbody body;
    private readonly Steering steering;
    private readonly float radius, speed, goal;
    // How fast the steepest edge may throw it up.
    private float jump;
    private Vector3 rest;

    public Roll(Dice dice, Site site) : base(dice, site, 12) {
        float unit = course.unit;
        radius = Mathf.Max(0.1f * site.scale, dice.Next(0.1f, 1) * unit);
        speed = dice.Next(0.5f, 3) * Mathf.Sqrt(course.gravity * unit);
        steering = (Steering)dice.NextInt(0, 3);
        course.Append(4 * unit, 0);
        for (int count = dice.NextInt(0, 4); count > 0; --count) {
            if (dice.Chance(0.5f)) {
                float length = dice.Next(2, 8) * unit, slope = dice.Next(-0.15f, 0.15f);
                course.Append(length, slope * length);
                jump = Mathf.Max(jump, speed * Mathf.Abs(slope));
            } else {
                // The edge turns its way upwards. It rolls a centimetre deep in the ground.
                float rise = dice.Next(0.01f, 0.08f), cosine = 1 - rise - 0.01f / radius;
                course.Append(0, rise * radius);
                jump = Mathf.Max(jump, speed * cosine * Mathf.Sqrt(1 - cosine * cosine));
            }
            course.Append(dice.Next(2, 6) * unit, 0);
        }
        goal = course.end.z;
        course.Append(30 * unit, 0);
        course.Build();
        GameObject ball = course.Place("Ball", new Vector3(0, radius, 2 * unit), Quaternion.identity);
        ((SphereCollider)ball.AddComponent(typeof(SphereCollider))).radius = radius;
        body = (Rigidbody)ball.AddComponent(typeof(Rigidbody));
        body.mass = dice.Pick(0.1f, 1, 100);
        body.maxAngularVelocity = 1000;
    }

    public override string ToString() => base.ToString() + ", ball of " + Round(radius) + " m, " + steering +
                                         ", " + Round(speed) + " m/s]";

    public override void Move() {
        if (arrival > 0) {
            body.drag = body.angularDrag = 2;
            return;
        }
        Vector3 v = Quaternion.Inverse(course.site.turn) * body.velocity, at = course.ToLocal(body.position);
        float pace = Mathf.Sqrt(course.gravity / course.unit);
        // Towards the middle of the way, and up to its speed.
        var wanted = new Vector3(-pace * (at.x * pace + 2 * v.x), 0, 4 * pace * (speed - v.z));
        if (wanted.length > 0.3f * course.gravity) wanted *= 0.3f * course.gravity / wanted.length;
        Vector3 push = course.site.turn * wanted;
        if (steering == Steering.Force)
            body.AddForce(push, ForceMode.Acceleration);
        else if (steering == Steering.Torque)
            body.AddTorque(Vector3.Cross(Vector3.axisY, push) * body.mass * radius);
        else
            body.velocity += push * step;
    }

    public override void Check() {
        float unit = course.unit;
        Vector3 at = course.ToLocal(body.position);
        float above = at.y - radius - course.GetHeight(at.z - radius, at.z + radius);
        if (above > 0.01f + 0.02f * unit + 0.7f * jump * jump / course.gravity)
            Report("thrown", "up by " + Round(above) + " m at " + Round(at));
        if (at.y - 0.8f * radius + 0.01f < course.GetHeight(at.z))
            Report("sinks", "to " + Round(at.y - radius - course.GetHeight(at.z)) + " m at " + Round(at));
        if (Mathf.Abs(at.x) > 0.1f * unit) Report("strays", "to " + Round(at));
        if (failures.Count > 0) isOver = true;
        float due = (goal - 2 * unit) / speed + speed / (0.15f * course.gravity);
        if (arrival == 0) {
            if (at.z > goal)
                arrival = time;
            else if (time > 1.5f * due + 1)
                Report("slow", "is still at " + Round(at) + " on the way to " + Round(goal) +
                                   ", which takes " + Round(due) + " s");
        } else if (time > arrival + 8 && rest == Vector3.zero) {
            rest = at;
        } else if (time > arrival + 10) {
            end = at;
            isOver = true;
            if (Vector3.Distance(at, rest) > 0.005f + 0.005f * unit)
                Report("restless", "still moves by " + Round(at - rest) + " m");
        }
    }
}
