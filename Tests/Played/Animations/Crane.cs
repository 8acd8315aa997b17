using OrvelEngine;

// Tells how its arm stands while the level's clip lifts it, and what the clip's events say.
public class Crane : MonoBehaviour
{
    private int frame;

    private void Update() { ++frame; }

    private void OnLift(AnimationEvent lift)
    {
        Debug.Log("# Crane: " + frame + ": " + lift.data + " at " + lift.time + " of " + lift.animationState.name);
    }

    private void LateUpdate()
    {
        if (frame % 15 != 1 || frame > 46) return;
        Transform arm = transform.Find("Arm");
        Debug.Log("# Crane: " + frame + ": " + arm.localPosition.y.ToString("0.00") + " " +
                  Quaternion.Angle(Quaternion.identity, arm.localRotation).ToString("0.0") + " " + arm.GetChild(0).localScale.y.ToString("0.00") + " " +
                  transform.Find("Lamp").light.intensity.ToString("0.00") + " " + animation.isPlaying);
    }
}
