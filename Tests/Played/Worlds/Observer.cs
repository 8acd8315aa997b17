using System;
using System.Collections;
using System.Collections.Generic;
using OrvelEngine;
using static Figures;
using static Mechanics;

// Plays fifty random worlds, and reports what no sound world does.
public class Observer : MonoBehaviour {
    private const int kWorlds = 50;
    // In seconds. The lift stops before the things have to rest.
    private const float kLongest = 15, kLiftTime = 5;

    private readonly List<string> reported = new List<string>();
    private int seed;
    private Dice dice;
    private World world;
    private float time, lowestEnergy, fastest;
    private Vector3 momentum;

    private IEnumerator Start() {
        int last = Mathf.RoundAsInt(iPhoneInput.acceleration.x) * kWorlds;
        // Frames of a second hold many physics steps, so that little time goes into drawing.
        Time.captureFramerate = 1;
        for (seed = last - kWorlds + 1; seed <= last; ++seed) {
            dice = new Dice(seed);
            Begin(false);
            for (bool moves = true; time < kLongest && moves; time += world.step) {
                if (world.lift && time < kLiftTime) {
                    float rise = 0.3f * world.unit * world.step;
                    world.lift.MovePosition(world.lift.position + Vector3.axisY * rise);
                }
                yield return new WaitForFixedUpdate();
                moves = CheckStep();
            }
            if (world.ground != Ground.None && world.links.Count == 0 && reported.Count == 0)
                foreach (Thing thing in world.things) CheckRest(thing);
            world.Destroy();

            Begin(true);
            Thing slider = world.things[0];
            Vector3 start = slider.body.position;
            float speed = slider.body.velocity.length;
            bool isLog = slider.name == "capsule" || slider.name == "barrel";
            float duration = (isLog ? 5 : 1) * Mathf.Sqrt(world.unit);
            for (; time < duration; time += world.step) yield return new WaitForFixedUpdate();
            if (isLog) CheckRoll(slider, speed);
            else CheckSlide(slider, Vector3.Distance(slider.body.position, start), speed);
            world.Destroy();

            var passing = new Passing(dice, world.step, world.origin);
            for (int i = 0; i < Passing.kFlight; ++i) yield return new WaitForFixedUpdate();
            foreach (string text in passing.Check()) Debug.Log("# world " + seed + " passing: " + text);
            passing.Destroy();
        }
        Debug.Log("# done");
    }

    private void Begin(bool isBare) {
        world = new World(dice, isBare);
        Time.fixedDeltaTime = world.step;
        reported.Clear();
        time = fastest = 0;
        lowestEnergy = float.MaxValue;
        momentum = GetMomentum();
    }

    private void Report(string check, Thing thing, string figures) {
        string key = thing == null ? check : check + thing.body.GetInstanceID();
        if (reported.Contains(key)) return;
        reported.Add(key);
        string who = thing == null ? "" : thing.name + " of " + Round(thing.size) + " m ";
        Debug.Log("# world " + seed + " " + check + ": " + who + figures + " after " + Round(time) +
                  " s " + world);
    }

    // Returns whether anything is still awake.
    private bool CheckStep() {
        bool moves = false, sleeps = false;
        float energy = 0, mass = 0, speed = 0;
        foreach (Thing thing in world.things) {
            Rigidbody body = thing.body;
            if (body.IsSleeping()) sleeps = true;
            else moves = true;
            mass += body.mass;
            energy += GetEnergy(body, world.origin);
            speed = Mathf.Max(speed, body.velocity.length);
            CheckMovement(thing);
            CheckInside(thing);
        }
        foreach (Link link in world.links) {
            if (link.spring > 0) energy += link.spring * link.GetGap() * link.GetGap() / 2;
            else CheckLink(link);
        }
        if (world.lift && time < kLiftTime + 0.1f) return true;
        CheckEnergy(energy / mass, speed);
        float change = (GetMomentum() - momentum).length / mass;
        if (world.ground == Ground.None && !sleeps && change > 0.01f + 0.02f * world.unit)
            Report("momentum", null, "changes by " + Round(change) + " m/s");
        return moves;
    }

    private Vector3 GetMomentum() {
        Vector3 sum = Vector3.zero;
        foreach (Thing thing in world.things) sum += thing.body.velocity * thing.body.mass;
        return sum;
    }

    // In J/kg. What falls below the ground within a step is lifted out of it in the next ones, and rebounds.
    private void CheckEnergy(float energy, float speed) {
        fastest = Mathf.Max(speed, fastest * (1 - 3 * world.step));
        float lift = 1.5f * fastest * world.step, rebound = Mathf.Max(world.bounce, 0.5f) * fastest;
        float allowed = kGravity * (0.01f + 0.04f * world.unit + lift) + rebound * rebound / 2;
        lowestEnergy = Mathf.Min(lowestEnergy, energy);
        float gained = energy - lowestEnergy;
        if (gained > allowed)
            Report("energy", world.things.Count == 1 ? world.things[0] : null,
                   "gains " + Round(gained) + " J/kg");
        if (lift > 0.01f) lowestEnergy = energy;
    }

    // Over half a second, the velocities add up to the change of position.
    private void CheckMovement(Thing thing) {
        Vector3 centre = thing.body.worldCenterOfMass, velocity = thing.body.velocity;
        thing.way += velocity * world.step;
        thing.fastest = Mathf.Max(thing.fastest, velocity.length);
        if (Mathf.RoundAsInt(time / world.step) % (int)(0.5f / world.step) != 0) return;
        Vector3 moved = centre - thing.place;
        float allowed = 0.05f + 0.1f * world.unit + 0.05f * thing.way.length + 2 * thing.fastest * world.step;
        if (time > 0 && Vector3.Distance(moved, thing.way) > allowed)
            Report("movement", thing,
                   "moves by " + Round(moved) + ", its velocities say " + Round(thing.way));
        thing.way = Vector3.zero;
        thing.place = centre;
        thing.fastest /= 2;
    }

    private void CheckInside(Thing thing) {
        if (world.ground == Ground.None) return;
        // What is fast may dip into a wall for a step.
        const float side = 5.5f, top = 10.5f, bottom = -0.5f;
        Vector3 at = (thing.body.worldCenterOfMass - world.origin) / world.unit;
        if (!(Mathf.Abs(at.x) < side && Mathf.Abs(at.z) < side && at.y < top && at.y > bottom))
            Report("outside", thing, "is at " + Round(at) + " units");
    }

    // An impact may part a joint for a moment.
    private void CheckLink(Link link) {
        float gap = link.GetGap();
        link.partedTime = gap > 0.01f + 0.05f * world.unit ? link.partedTime + world.step : 0;
        if (link.partedTime > 0.2f) Report("joint", null, "stays apart by " + Round(gap) + " m");
    }

    private void CheckRest(Thing thing) {
        float speed = thing.body.velocity.length;
        // Round things may roll on, and push others.
        bool mayMove = false;
        foreach (Thing other in world.things) mayMove |= other.rolls && !other.body.IsSleeping();
        if (!mayMove && !thing.body.IsSleeping())
            Report("restless", thing, "moves at " + Round(speed) + " m/s");
        if (speed > 0.05f) return;
        float gap = Support.GetGap(thing.body);
        if (gap > 0.02f)
            Report("unsupported", thing,
                   gap > 10 * world.unit ? "is stuck in the ground" : "hangs by " + Round(gap) + " m");
    }

    private void CheckRoll(Thing thing, float speed) {
        float now = thing.body.velocity.length;
        if (now > 1.1f * speed + 0.02f)
            Report("roll", thing, "speeds up from " + Round(speed) + " to " + Round(now) + " m/s");
    }

    // Compares with mechanics.
    private void CheckSlide(Thing thing, float way, float speed) {
        // Convex meshes catch on tiles, as in plain Bullet.
        if (world.ground == Ground.Tiles && thing.name.EndsWith("(convex mesh)")) return;
        float down = new Vector3(Physics.gravity.x, 0, Physics.gravity.z).length, weight = -Physics.gravity.y;
        float moving = time, acceleration = down - world.friction * weight;
        if (thing.rolls) {
            // A solid ball, unless it slips.
            if (down > 3 * world.friction * weight) return;
            acceleration = down * 5 / 7;
        } else if (acceleration < 0) {
            moving = Mathf.Min(time, speed / -acceleration);
        }
        float expected = speed * moving + acceleration * moving * moving / 2;
        if (Mathf.Abs(way - expected) > 0.01f + 0.02f * world.unit + 0.05f * expected)
            Report("slide", thing, "goes " + Round(way) + " m instead of " + Round(expected));
    }
}
