using OrvelEngine;

// Queues a clip with a cross-fade, and reports the event at its last instant.
public class Finisher : MonoBehaviour
{
    public float length = 1;
    public float speed = 1;
    public int interruptedInFrame;
    public bool rewindsAtEnd;

    private const float FadeLength = 0.3f;

    private void Start()
    {
        var clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, length, 1));
        clip.AddEvent(new AnimationEvent { time = length, functionName = "OnEnd" });
        animation.AddClip(clip, "bow");
        animation.CrossFadeQueued("bow", FadeLength).speed = speed;
    }

    private void Update()
    {
        if (Time.frameCount == interruptedInFrame) animation.CrossFade("bow", FadeLength);
    }

    private void OnEnd(AnimationEvent end)
    {
        Debug.Log("# " + name + ": " + end.animationState.name);
        if (rewindsAtEnd) end.animationState.time = 0;
    }
}
