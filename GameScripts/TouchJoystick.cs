using OrvelEngine;

/// <summary>
/// Turns the game object's GUITexture into a joystick. A finger drags the texture away from its rest position, and the
/// displacement is the stick's value. A finger drives one stick at a time.
/// </summary>
public class TouchJoystick : MonoBehaviour {
    private const int NoFinger = -1;
    // Taps that follow each other within this time are counted together.
    private const float TapWindow = 0.3f;

    private static Object[] allPads;
    private static bool padsListed;

    /// <summary>Values nearer to 0 than this count as 0.</summary>
    public Vector2 stickDeadZone;
    /// <summary>Whether values start from 0 again where the dead zone ends.</summary>
    public bool rescaleOutsideDeadZone;

    private readonly JoystickBounds travel = new JoystickBounds();
    private GUITexture padTexture;
    private Rect restInset;
    private Vector2 halfSize;
    private Vector2 restCentre;
    private int activeFingerId = NoFinger;
    private float tapWindowLeft;

    /// <summary>-1 to 1 on each axis: to the right and up.</summary>
    public Vector2 stickValue { get; private set; }
    public int tapsInWindow { get; private set; }

    private void Start() {
        padTexture = (GUITexture)GetComponent(typeof(GUITexture));
        restInset = padTexture.pixelInset;
        halfSize = new Vector2(restInset.width, restInset.height) * 0.5f;
        Vector2 corner = new Vector2(restInset.x, restInset.y);
        restCentre = corner + halfSize;
        travel.minInset = corner - halfSize;
        travel.maxInset = corner + halfSize;
        // A new level brings pads of its own.
        padsListed = false;
    }

    private void Update() {
        if (!padsListed) {
            allPads = FindObjectsOfType(typeof(TouchJoystick));
            padsListed = true;
        }
        if (tapWindowLeft > 0)
            tapWindowLeft -= Time.deltaTime;
        else
            tapsInWindow = 0;

        int count = iPhoneInput.touchCount;
        if (count == 0)
            ReleasePad();
        for (int i = 0; i < count; ++i)
            Follow(iPhoneInput.GetTouch(i));

        Rect inset = padTexture.pixelInset;
        Vector2 way = new Vector2(inset.x, inset.y) + halfSize - restCentre;
        stickValue = new Vector2(ApplyDeadZone(way.x / halfSize.x, stickDeadZone.x, rescaleOutsideDeadZone),
                                 ApplyDeadZone(way.y / halfSize.y, stickDeadZone.y, rescaleOutsideDeadZone));
    }

    private void Follow(iPhoneTouch touch) {
        // Two fingers that rest on the pad would else take it from each other in every frame, as if they tapped.
        bool mayTake = activeFingerId == NoFinger || touch.phase == iPhoneTouchPhase.Began;
        if (mayTake && activeFingerId != touch.fingerId && padTexture.HitTest(touch.position))
            Latch(touch.fingerId);
        if (activeFingerId != touch.fingerId)
            return;
        // A touch keeps its count for as long as it is down: whoever held a second tap would jump on and on.
        if (touch.phase == iPhoneTouchPhase.Began && touch.tapCount > tapsInWindow)
            tapsInWindow = touch.tapCount;
        Vector2 dragged = touch.position - halfSize;
        Rect inset = padTexture.pixelInset;
        inset.x = Mathf.Clamp(dragged.x, travel.minInset.x, travel.maxInset.x);
        inset.y = Mathf.Clamp(dragged.y, travel.minInset.y, travel.maxInset.y);
        padTexture.pixelInset = inset;
        if (touch.phase == iPhoneTouchPhase.Ended || touch.phase == iPhoneTouchPhase.Cancelled)
            ReleasePad();
    }

    private void Latch(int fingerId) {
        activeFingerId = fingerId;
        if (tapWindowLeft > 0) {
            ++tapsInWindow;
        } else {
            tapsInWindow = 1;
            tapWindowLeft = TapWindow;
        }
        foreach (TouchJoystick pad in allPads) {
            if (pad != this)
                pad.FingerTakenElsewhere(fingerId);
        }
    }

    public void FingerTakenElsewhere(int fingerId) {
        if (activeFingerId == fingerId)
            ReleasePad();
    }

    private void ReleasePad() {
        padTexture.pixelInset = restInset;
        activeFingerId = NoFinger;
    }

    public void HidePad() {
        gameObject.SetActiveWithChildren(false);
        padsListed = false;
    }

    public static float ApplyDeadZone(float value, float deadZone, bool rescale) {
        float size = Mathf.Abs(value);
        if (size < deadZone)
            return 0;
        return rescale ? Mathf.Sign(value) * (size - deadZone) / (1 - deadZone) : value;
    }
}
