using System.Collections;
using OrvelEngine;

/// <summary>The base of the character's controllers: spawning, gravity, and reduced control in the air.</summary>
public abstract class CharacterSteering : MonoBehaviour {
    // Below this speed, in units per second, the character keeps its heading.
    private const float FacingSpeed = 0.1f;

    /// <summary>The fraction of the wanted motion that applies in the air.</summary>
    public float airControl = 0.25f;

    protected Transform body;
    protected CharacterController mover;
    protected CharacterAnimationDriver animationDriver;
    /// <summary>The velocity of a jump or fall; zero on the ground.</summary>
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

    /// <summary>Applies gravity, and returns the wanted motion reduced by airControl.</summary>
    protected Vector3 Fall(Vector3 motion) {
        velocity.y += Physics.gravity.y * Time.deltaTime;
        return new Vector3(motion.x * airControl, motion.y, motion.z * airControl);
    }

    /// <summary>Moves the character for this frame, by the wanted motion per second and its fall.</summary>
    protected void Move(Vector3 motion) {
        // Gravity is added as a velocity too: it keeps the character pressed to the ground.
        mover.Move((motion + velocity + Physics.gravity) * Time.deltaTime);
        if (mover.isGrounded)
            velocity = Vector3.zero;
    }

    /// <summary>Ends the steering. Whoever is in the air still falls, straight down.</summary>
    protected void StopSteering() {
        enabled = false;
        velocity = new Vector3(0, velocity.y, 0);
        StartCoroutine(LandRoutine());
    }

    private IEnumerator LandRoutine() {
        while (!mover.isGrounded) {
            Move(Fall(Vector3.zero));
            yield return null;
        }
    }

    protected void FaceTravelDirection() {
        Vector3 travel = mover.velocity;
        travel.y = 0;
        if (travel.length > FacingSpeed)
            body.worldAxisZ = travel.normalizedCopy;
    }
}
