using OrvelEngine;

/// <summary>Picks the character's animation by how it moves.</summary>
public class CharacterAnimationDriver : MonoBehaviour {
    /// <summary>The clips' names in the character's animation.</summary>
    public const string FailureClip = "Sulk";
    public const string WinClip = "Cheer";
    private const string IdleClip = "Idle";
    private const string RunClip = "Run";
    private const string BackwardRunClip = "Run Back";
    private const string RightStrafeClip = "Step Right";
    private const string LeftStrafeClip = "Step Left";
    private const string JumpClip = "Jump";
    private const string LandingClip = "Land";
    private const string RunningLandingClip = "Land Running";

    /// <summary>On the character or one of its children.</summary>
    public Animation animationComponent;
    /// <summary>The speeds at which the clips play at their normal rate; the steering script sets them.</summary>
    public float forwardRunSpeed = 6;
    public float backwardRunSpeed = 3;
    public float strafeSpeed = 4;
    /// <summary>
    /// Rising faster than this, in units per second, counts as a jump rather than a bump in the ground.
    /// </summary>
    public int liftThreshold = 2;

    private CharacterController mover;
    private Transform body;
    private bool airborne;

    private void Start() {
        mover = (CharacterController)GetComponent(typeof(CharacterController));
        body = transform;
        animationComponent.wrapMode = WrapMode.Loop;
        // These hold their last frame and keep playing, so that normalizedTime shows when they have ended.
        foreach (string clip in new[] { JumpClip, LandingClip, RunningLandingClip, FailureClip })
            animationComponent[clip].wrapMode = WrapMode.ClampForever;
    }

    private void Update() {
        Vector3 velocity = mover.velocity;
        Vector3 travel = new Vector3(velocity.x, 0, velocity.z);
        bool moves = travel.length > 0;
        if (!mover.isGrounded && Vector3.Dot(body.worldAxisY, velocity) > liftThreshold)
            airborne = true;

        if (moves && IsUnderWay(RunningLandingClip))
            return;
        if (animationComponent.IsPlaying(LandingClip)) {
            if (!IsUnderWay(LandingClip))
                animationComponent.Play(IdleClip);
        } else if (airborne && mover.isGrounded) {
            animationComponent.Play(moves ? RunningLandingClip : LandingClip);
            airborne = false;
        } else if (airborne) {
            animationComponent.Play(JumpClip);
        } else if (moves) {
            Run(travel);
        } else {
            animationComponent.CrossFade(IdleClip);
        }
    }

    private bool IsUnderWay(string clip) =>
        animationComponent.IsPlaying(clip) && animationComponent[clip].normalizedTime < 1;

    private void Run(Vector3 travel) {
        float forward = Vector3.Dot(body.worldAxisZ, travel);
        float side = Vector3.Dot(body.worldAxisX, travel);
        if (Mathf.Abs(side) >= Mathf.Abs(forward)) {
            string clip = side > 0 ? RightStrafeClip : LeftStrafeClip;
            SetPace(clip, travel.length, strafeSpeed);
            animationComponent.CrossFade(clip);
        } else if (forward <= 0) {
            SetPace(BackwardRunClip, travel.length, backwardRunSpeed);
            animationComponent.CrossFade(BackwardRunClip);
        } else {
            SetPace(RunClip, travel.length, forwardRunSpeed);
            if (animationComponent.IsPlaying(RunningLandingClip) || animationComponent.IsPlaying(IdleClip))
                animationComponent.Play(RunClip);
            else
                animationComponent.CrossFade(RunClip);
        }
    }

    private void SetPace(string clip, float speed, float fullSpeed) {
        animationComponent[clip].speed = GetPace(speed, fullSpeed);
    }

    /// <summary>Returns a playback speed from 0.25 for the slowest steps to 1 at full speed.</summary>
    public static float GetPace(float speed, float fullSpeed) =>
        Mathf.Lerp(0.25f, 1, Mathf.Clamp(Mathf.Abs(speed / fullSpeed), 0, fullSpeed));

    // The win or failure clip plays from now on, and must not be overridden.
    private void LevelEnded() { enabled = false; }
}
