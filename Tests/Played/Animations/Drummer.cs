using OrvelEngine;

// Counts the events of a loop in a synced layer, and of clips that an event starts again: as a copy from its first
// event, or from its middle.
public class Drummer : MonoBehaviour
{
    public bool restarts;
    public bool repeats;
    private int beats;

    private void Start()
    {
        // Three frames long, so that every loop ends within a rounding error of a frame.
        var clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 0.1f, 1));
        clip.AddEvent(new AnimationEvent { time = restarts ? 0 : 0.05f, functionName = "OnBeat" });
        animation.wrapMode = WrapMode.Loop;
        animation.AddClip(clip, "beat");
        animation.Play("beat");
        if (!restarts && !repeats) animation.SyncLayer(0);
    }

    private void OnBeat()
    {
        if (++beats >= 1000) return;
        if (restarts) animation.PlayQueued("beat", QueueMode.PlayNow);
        if (!repeats) return;
        animation.Stop();
        animation.Play("beat");
    }

    private void LateUpdate()
    {
        if (Time.frameCount == 61) Debug.Log("# " + name + ": " + beats);
    }
}
