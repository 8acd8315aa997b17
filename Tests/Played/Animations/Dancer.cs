using OrvelEngine;

// Fades from one place to another, and waits with its jump until it has been there.
public class Dancer : MonoBehaviour
{
    private int frame;

    private void Start()
    {
        AddClip("left", AnimationCurve.Linear(0, -1, 1, -1));
        AddClip("right", AnimationCurve.Linear(0, 1, 1, 1));
        AddClip("jump", AnimationCurve.Linear(0, 2, 0.5f, 3));
        animation["jump"].clip.AddEvent(new AnimationEvent { time = 0, functionName = "OnTakeOff" });
        animation["left"].wrapMode = WrapMode.Loop;
        animation.Play("left");
    }

    private void AddClip(string clipName, AnimationCurve x)
    {
        AnimationClip clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.x", x);
        animation.AddClip(clip, clipName);
    }

    private void OnTakeOff() { Debug.Log("# TakeOff: " + frame); }

    private void Update()
    {
        ++frame;
        if (frame == 10) animation.CrossFade("right", 0.3333f);
        if (frame == 12) animation.PlayQueued("jump");
        if (frame == 62) TeachGuest(animation["jump"].clip);
    }

    // Somebody who had no animation.
    private static void TeachGuest(AnimationClip clip)
    {
        GameObject guest = new GameObject("Guest");
        guest.PlayAnimation(clip);
        Debug.Log("# Guest: " + guest.animation.isPlaying);
        guest.StopAnimation();
        Debug.Log("# Guest: " + guest.animation.isPlaying);
    }

    private void LateUpdate()
    {
        if (frame % 5 == 0 && frame <= 60)
            Debug.Log("# Dancer: " + frame + " " + transform.localPosition.x.ToString("0.00") + Describe());
    }

    private string Describe()
    {
        string text = "";
        foreach (AnimationState state in animation)
            if (state.enabled) text += ", " + state.name + " " + state.weight.ToString("0.0");
        return text;
    }
}
