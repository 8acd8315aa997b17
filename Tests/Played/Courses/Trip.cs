using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// Somebody's way along a course, step by step, and what is wrong with it.
abstract class Trip {
    public readonly List<string> failures = new List<string>();
    public readonly float step;
    // When it reached the end of its course, and where it came to rest; 0 if it did not.
    public float arrival;
    public Vector3 end;
    public float unit => course.unit;
    public bool isOver;
    // Whether small differences on the way may grow.
    public bool isChaotic;

    protected readonly Course course;
    protected readonly Dice dice;
    // In degrees.
    protected const float kRadian = 57.29578f;
    protected float time;

    private readonly List<string> reported = new List<string>();

    protected Trip(Dice dice, Site site, float width) {
        this.dice = dice;
        step = Time.fixedDeltaTime;
        float unit = site.scale * (dice.NextInt(0, 2) == 0 ? 1 : 0.2f * Mathf.Pow(25, dice.Next(0, 1)));
        course = new Course(dice, site, unit, width * unit);
    }

    // Before and after each step of the physics.
    public abstract void Move();
    public abstract void Check();

    public void Advance() {
        time += step;
        Check();
    }

    public void Destroy() => OrvelEngine.Object.DestroyImmediate(course.root);

    protected void Report(string check, string figures) {
        if (reported.Contains(check)) return;
        reported.Add(check);
        failures.Add(check + ": " + figures + " after " + Round(time) + " s " + this);
    }

    public override string ToString() => "[" + course.ground + ", unit " + Round(course.unit) + " m, step " +
                                         Round(step) + " s" + course.site.name;
}
