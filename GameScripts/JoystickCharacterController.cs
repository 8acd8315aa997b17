using OrvelEngine;

/// <summary>
/// Steers the character by two touch joysticks as the camera sees it: one pushes it over the ground, the other turns
/// the view. A double tap on the second one jumps.
/// </summary>
public class JoystickCharacterController : CharacterSteering {
    public TouchJoystick moveStick;
    public TouchJoystick turnStick;
    /// <summary>The camera, whose axes the move stick follows.</summary>
    public Transform viewTransform;
    /// <summary>What the turn stick turns.</summary>
    public Transform viewPivot;
    /// <summary>In units per second, with the stick pushed all the way.</summary>
    public float runSpeed = 6;
    /// <summary>Degrees per second, with the stick pushed all the way: to the side, and up and down.</summary>
    public Vector2 turnRate = new Vector2(50, 25);
    public float jumpVelocity = 16;

    private void Start() {
        FindParts();
        animationDriver.forwardRunSpeed = runSpeed;
        GoToSpawn();
    }

    private void Update() {
        Vector2 push = moveStick.stickValue;
        Vector3 motion = viewTransform.TransformDirection(push.x, 0, push.y);
        motion.y = 0;
        motion.NormalizeInPlace();
        motion *= runSpeed * Mathf.Max(Mathf.Abs(push.x), Mathf.Abs(push.y));

        if (!mover.isGrounded)
            motion = Fall(motion);
        else if (turnStick.tapsInWindow == 2)
            Jump(jumpVelocity);
        Move(motion);
        FaceTravelDirection();

        Vector2 turn = Vector2.MultiplyComponents(turnStick.stickValue, turnRate) * Time.deltaTime;
        viewPivot.Rotate(0, turn.x, 0, RotationFrame.World);
        viewPivot.Rotate(turn.y, 0, 0);
    }

    private void LevelEnded() {
        moveStick.HidePad();
        turnStick.HidePad();
        StopSteering();
    }
}
