using OrvelEngine;

/// <summary>
/// What all ways to steer the player's character share: where it starts, gravity, and that it is harder to steer in
/// the air.
/// </summary>
public abstract class CharacterSteering : MonoBehaviour {
    // Slower than this, in units per second, the character looks where it did.
    private const float FacingSpeed = 0.1f;

    /// <summary>Which part of the wanted motion is left in the air.</summary>
    public float airControl = 0.25f;

    protected Transform body;
    protected CharacterController mover;
    protected CharacterAnimationDriver animationDriver;
    /// <summary>Of a jump or a fall, from frame to frame; none on the ground.</summary>
    protected Vector3 velocity;

    protected void FindParts() {
        body = (Transform)GetComponent(typeof(Transform));
        mover = (CharacterController)GetComponent(typeof(CharacterController));
        animationDriver = (CharacterAnimationDriver)GetComponent(typeof(CharacterAnimationDriver));
    }

    protected void GoToSpawn() {
        GameObject spawn = GameObject.Find(SceneNames.Spawn);
        if (spawn)
            body.position = spawn.transform.position;
    }

    protected void Jump(float upwardSpeed) {
        velocity = mover.velocity;
        velocity.y = upwardSpeed;
    }

    /// <summary>Falls on, and returns what is left of the wanted motion in the air.</summary>
    protected Vector3 Fall(Vector3 motion) {
        velocity.y += Physics.gravity.y * Time.deltaTime;
        return new Vector3(motion.x * airControl, motion.y, motion.z * airControl);
    }

    /// <summary>Moves the character for this frame, by the wanted motion per second and its fall.</summary>
    protected void Move(Vector3 motion) {
        // All of gravity every time, beside the fall: it keeps the character pressed to the ground.
        mover.Move((motion + velocity + Physics.gravity) * Time.deltaTime);
        if (mover.isGrounded)
            velocity = Vector3.zero;
    }

    protected void FaceTravelDirection() {
        Vector3 travel = mover.velocity;
        travel.y = 0;
        if (travel.length > FacingSpeed)
            body.worldAxisZ = travel.normalizedCopy;
    }
}
