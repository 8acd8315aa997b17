using OrvelEngine;

// Two of them: the one that hears of its event first destroys both, at once.
public class Bomb : MonoBehaviour
{
    private void Start()
    {
        AnimationClip clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, 1));
        for (int i = 0; i < 3; ++i)
        {
            AnimationEvent spark = new AnimationEvent();
            spark.time = 0.1f;
            spark.functionName = "OnSpark";
            clip.AddEvent(spark);
        }
        animation.AddClip(clip, "burn");
        animation.Play("burn");
    }

    private void OnSpark(AnimationEvent spark)
    {
        string text = "# " + name + ": goes off";
        DestroyImmediate(spark.animationState.clip);
        DestroyImmediate(GameObject.Find(name == "Bomb" ? "Fuse" : "Bomb"));
        DestroyImmediate(gameObject);
        Debug.Log(text + " " + (spark.animationState.clip == null));
    }
}
