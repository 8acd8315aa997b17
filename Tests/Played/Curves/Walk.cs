using OrvelEngine;
using static Figures;

// A character who walks over the ground.
class Walk : Ride {
    private readonly CharacterController walker;
    // How far he should have come, in metres.
    private float due;

    public Walk(Dice dice, Vector3 origin, bool isMirrored) : base(dice, Kind.Character, origin, isMirrored) {
        walker = (CharacterController)Place("Character", position).AddComponent(typeof(CharacterController));
        walker.radius = size;
        walker.height = 4 * size;
        walker.center = Vector3.axisY * size;
        walker.stepOffset = 0.5f * size;
    }

    protected override void Measure() { position = ToLocal(walker.transform.position); }

    protected override void Check(Vector3 last) {
        // He may slip on what is steeper.
        isOver = surface.GetNormal(position).y < 0.9f;
        way += Vector3.Dot(position - last, direction);
        if (walker.isGrounded) due += speed * step;
        float gap = surface.GetGap(position) - size;
        float allowed = 0.05f + 0.5f * size + 2 * ground.sag + speed * step;
        if (!(Mathf.Abs(gap) < allowed)) Report(gap > 0 ? "hovers" : "sinks", "by " + Round(gap) + " m");
        if (way < 0.6f * due - 0.2f * speed - 0.1f * size)
            Report("stuck", "after " + Round(way) + " of " + Round(due) + " m");
        walker.SimpleMove(Mirror(direction * speed));
    }
}
