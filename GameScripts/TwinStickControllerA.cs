using OrvelEngine;

/// <summary>
/// Steers the character by two touch joysticks as it sees itself: one walks forward, backward and to the sides, the
/// other turns it and tilts the view. A double tap on the second one jumps.
/// </summary>
public class TwinStickControllerA : CharacterSteering {
    // How far the camera's pivot drifts: in units at full push, and in the air per unit of jump velocity.
    private const float StrafeDrift = 0.5f;
    private const float BackwardDrift = 0.75f;
    private const float JumpDrift = 0.25f;
    // In seconds.
    private const float SidewaysSmoothTime = 0.3f;
    private const float LengthwaysSmoothTime = 0.5f;

    public TouchJoystick moveStick;
    public TouchJoystick turnStick;
    /// <summary>The camera's parent; it drifts a little as the character moves.</summary>
    public Transform viewPivot;
    /// <summary>Speeds are in units per second, with the stick pushed all the way.</summary>
    public float forwardRunSpeed = 6;
    public float backwardRunSpeed = 3;
    public float strafeSpeed = 4;
    public float jumpVelocity = 16;
    /// <summary>Degrees per second, with the stick pushed all the way: to the side, and up and down.</summary>
    public Vector2 turnRate = new Vector2(50, 25);

    private Vector3 pivotVelocity;

    private void Start() {
        FindParts();
        animationDriver.forwardRunSpeed = forwardRunSpeed;
        animationDriver.backwardRunSpeed = backwardRunSpeed;
        animationDriver.strafeSpeed = strafeSpeed;
        GoToSpawn();
    }

    private void Update() {
        Vector2 push = moveStick.stickValue;
        Vector3 motion = body.TransformDirection(push.x, 0, push.y);
        motion.y = 0;
        motion.NormalizeInPlace();

        Vector3 pivotOffset = Vector3.zero;
        float sideways = Mathf.Abs(push.x);
        float lengthways = Mathf.Abs(push.y);
        if (sideways >= lengthways) {
            motion *= strafeSpeed * sideways;
            pivotOffset.x = -push.x * StrafeDrift;
        } else if (push.y > 0) {
            motion *= forwardRunSpeed * lengthways;
        } else {
            motion *= backwardRunSpeed * lengthways;
            pivotOffset.z = push.y * BackwardDrift;
        }

        if (!mover.isGrounded) {
            motion = Fall(motion);
            pivotOffset.z = -jumpVelocity * JumpDrift;
        } else if (turnStick.tapsInWindow == 2) {
            Jump(jumpVelocity);
        }
        Move(motion);

        Vector3 pivot = viewPivot.localPosition;
        pivot.x = Mathf.SpringFollow(pivot.x, pivotOffset.x, ref pivotVelocity.x, SidewaysSmoothTime);
        pivot.z = Mathf.SpringFollow(pivot.z, pivotOffset.z, ref pivotVelocity.z, LengthwaysSmoothTime);
        viewPivot.localPosition = pivot;

        if (!mover.isGrounded)
            return;
        Vector2 turn = Vector2.MultiplyComponents(turnStick.stickValue, turnRate) * Time.deltaTime;
        body.Rotate(0, turn.x, 0, RotationFrame.World);
        viewPivot.Rotate(turn.y, 0, 0);
    }

    private void LevelEnded() {
        moveStick.HidePad();
        turnStick.HidePad();
        StopSteering();
    }
}
