using System;
using OrvelEngine;

/// <summary>
/// Steers the character without sticks: it walks to where a finger points. Two fingers turn the camera by a twist and
/// move it by a pinch; a button jumps.
/// </summary>
public class TapToMoveController : CharacterSteering {
    private const int NoFinger = -1;
    private const float DegreesPerRadian = 57.29578f;
    // Nearer than this to its destination, in units, the character has arrived.
    private const float ArrivedDistance = 1;
    // In seconds.
    private const float YawSmoothTime = 0.3f;

    /// <summary>The camera, with its boom.</summary>
    public GameObject cameraRig;
    /// <summary>What a twist turns.</summary>
    public Transform yawPivot;
    public GUITexture jumpTexture;
    public float walkSpeed;
    public float jumpVelocity;
    /// <summary>Points nearer than this to the character do not become its destination.</summary>
    public float arriveDistance = 1;
    /// <summary>A finger that stays down for longer, in seconds, leads the character.</summary>
    public float holdTimeBeforeMove = 0.25f;
    public bool pinchZoomEnabled = true;
    /// <summary>In pixels: how far the fingers must part or meet before the camera moves.</summary>
    public float pinchStartDistance = 25;
    /// <summary>How far the camera moves for a pinch of one pixel, per second.</summary>
    public float pinchDollyRate;
    public bool twistRotateEnabled = true;
    /// <summary>In degrees: how far the fingers must turn before the camera does.</summary>
    public float twistStartAngle = 1;

    private CameraBoom boom;
    private Camera viewCamera;
    private TouchGestureState gestureState;
    private readonly int[] fingerIds = new int[2];
    private readonly Vector2[] fingerStartPositions = new Vector2[2];
    private readonly int[] fingerStartFrames = new int[2];
    private float touchDownTime;
    private Vector3 destination;
    private bool travelling;
    private float targetYaw;
    private float yawVelocity;

    private void Start() {
        FindParts();
        boom = (CameraBoom)cameraRig.GetComponent(typeof(CameraBoom));
        viewCamera = cameraRig.camera;
        animationDriver.forwardRunSpeed = walkSpeed;
        ResetGesture();
        GoToSpawn();
        destination = body.position;
    }

    private void Update() {
        if (iPhoneInput.touchCount == 0)
            ResetGesture();
        else
            FollowGesture(iPhoneInput.touches);
        MoveCharacter();
        Debug.Log(gestureState);
    }

    private void LateUpdate() {
        Vector3 angles = yawPivot.eulerDegrees;
        angles.y = Mathf.SpringFollowAngle(angles.y, targetYaw, ref yawVelocity, YawSmoothTime);
        yawPivot.eulerDegrees = angles;
    }

    private void ResetGesture() {
        gestureState = TouchGestureState.Idle;
        fingerIds[0] = fingerIds[1] = NoFinger;
    }

    // A gesture may pass through several states within a frame.
    private void FollowGesture(iPhoneTouch[] touches) {
        if (gestureState == TouchGestureState.Idle)
            AwaitFirstFinger(touches);
        if (gestureState == TouchGestureState.FirstTouch)
            AwaitSecondFinger(touches);
        if (gestureState == TouchGestureState.TwoFingers)
            AwaitTwistOrPinch(touches);
        if (gestureState == TouchGestureState.Zooming || gestureState == TouchGestureState.Rotating) {
            iPhoneTouch? first = FindFinger(touches, 0), second = FindFinger(touches, 1);
            if (first == null)
                gestureState = TouchGestureState.WaitForRelease;
            else if (second != null)
                TurnAndZoomCamera(first.Value, second.Value);
        }
    }

    private void AwaitFirstFinger(iPhoneTouch[] touches) {
        foreach (iPhoneTouch touch in touches) {
            if (touch.phase == iPhoneTouchPhase.Ended || touch.phase == iPhoneTouchPhase.Cancelled)
                continue;
            gestureState = TouchGestureState.FirstTouch;
            touchDownTime = Time.time;
            TakeFinger(0, touch);
            return;
        }
    }

    private void AwaitSecondFinger(iPhoneTouch[] touches) {
        foreach (iPhoneTouch touch in touches) {
            if (touch.phase == iPhoneTouchPhase.Cancelled)
                continue;
            if (touches.Length >= 2 && touch.fingerId != fingerIds[0]) {
                gestureState = TouchGestureState.TwoFingers;
                TakeFinger(1, touch);
                return;
            }
            if (touches.Length == 1 && touch.fingerId == fingerIds[0] &&
                (Time.time > touchDownTime + holdTimeBeforeMove || touch.phase == iPhoneTouchPhase.Ended)) {
                gestureState = TouchGestureState.MoveCharacter;
                return;
            }
        }
    }

    private void AwaitTwistOrPinch(iPhoneTouch[] touches) {
        iPhoneTouch? first = FindFinger(touches, 0), second = FindFinger(touches, 1);
        foreach (iPhoneTouch touch in touches) {
            if (touch.phase != iPhoneTouchPhase.Began)
                continue;
            if (touch.fingerId == fingerIds[0] && fingerStartFrames[0] == Time.frameCount) {
                first = touch;
            } else if (touch.fingerId != fingerIds[0] && touch.fingerId != fingerIds[1]) {
                TakeFinger(1, touch);
                second = touch;
            }
        }
        if (first == null) {
            gestureState = TouchGestureState.WaitForRelease;
            return;
        }
        if (second == null)
            return;
        Vector2 start = fingerStartPositions[1] - fingerStartPositions[0];
        Vector2 now = second.Value.position - first.Value.position;
        if (GetAngle(start, now) > twistStartAngle)
            gestureState = TouchGestureState.Rotating;
        else if (Mathf.Abs(now.length - start.length) > pinchStartDistance)
            gestureState = TouchGestureState.Zooming;
    }

    private void TakeFinger(int index, iPhoneTouch touch) {
        fingerIds[index] = touch.fingerId;
        fingerStartPositions[index] = touch.position;
        fingerStartFrames[index] = Time.frameCount;
    }

    // One of the gesture's fingers, unless it has only just come down.
    private iPhoneTouch? FindFinger(iPhoneTouch[] touches, int index) {
        foreach (iPhoneTouch touch in touches) {
            if (touch.fingerId == fingerIds[index] && touch.phase != iPhoneTouchPhase.Began &&
                touch.phase != iPhoneTouchPhase.Cancelled)
                return touch;
        }
        return null;
    }

    private void TurnAndZoomCamera(iPhoneTouch first, iPhoneTouch second) {
        Vector2 now = second.position - first.position;
        Vector2 before = now - (second.positionDelta - first.positionDelta);
        if (twistRotateEnabled && gestureState == TouchGestureState.Rotating) {
            float side = now.x * before.y - now.y * before.x;
            targetYaw = Mathf.Wrap(targetYaw + GetAngle(before, now) * Math.Sign(side), 360);
        } else if (pinchZoomEnabled && gestureState == TouchGestureState.Zooming) {
            boom.dolly += (now.length - before.length) * pinchDollyRate * Time.deltaTime;
        }
    }

    /// <summary>In degrees, 0 to 180; 0 where a direction has no length.</summary>
    public static float GetAngle(Vector2 from, Vector2 to) {
        float lengths = from.length * to.length;
        return lengths > 0 ? Mathf.Acos(Mathf.Clamp(Vector2.Dot(from, to) / lengths, -1, 1)) * DegreesPerRadian : 0;
    }

    private void MoveCharacter() {
        if (gestureState == TouchGestureState.MoveCharacter && iPhoneInput.touchCount == 1)
            FollowFinger(iPhoneInput.GetTouch(0));

        Vector3 motion = Vector3.zero;
        if (travelling) {
            motion = destination - body.position;
            motion.y = 0;
            if (motion.length < ArrivedDistance)
                travelling = false;
            else
                motion = motion.normalizedCopy * walkSpeed;
        }
        if (!mover.isGrounded)
            motion = Fall(motion);
        Move(motion);
        FaceTravelDirection();
    }

    private void FollowFinger(iPhoneTouch touch) {
        if (jumpTexture.HitTest(touch.position)) {
            if (mover.isGrounded)
                Jump(jumpVelocity);
            return;
        }
        RaycastHit hit;
        if (touch.phase == iPhoneTouchPhase.Began ||
            !Physics.Raycast(viewCamera.ScreenPointToRay(touch.position), out hit))
            return;
        if (Vector3.Distance(body.position, hit.point) > arriveDistance)
            destination = hit.point;
        travelling = true;
    }

    private void LevelEnded() { StopSteering(); }
}
