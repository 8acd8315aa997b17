using OrvelEngine;

// Hierarchies and clips, each with a result that can be worked out by hand.
public class SceneChecks : Checks
{
    private void Start()
    {
        CheckHierarchy();
        CheckAnimation();
        Finish();
    }

    private static Transform MakeChild(Transform parent, string name)
    {
        Transform child = new GameObject(name).transform;
        child.parent = parent;
        return child;
    }

    private void CheckHierarchy()
    {
        Transform arm = MakeChild(transform, "Arm"), hand = MakeChild(arm, "Hand");
        arm.localScale = new Vector3(1, 2, 3);
        hand.localScale = Vector3.one * 2;
        Expect("lossyScale", hand.lossyScale, new Vector3(2, 4, 6));
        Expect("IsChildOf", hand.IsChildOf(transform) + " " + arm.IsChildOf(hand), "True False");
        Expect("FindChild", transform.FindChild("Arm/Hand"), hand);
        arm.RotateAroundLocal(Vector3.axisY, (float)System.Math.PI / 2);
        Expect("RotateAroundLocal", hand.worldAxisZ, Vector3.axisX);
        hand.tag = "Finish";
        Expect("FindGameObjectWithTag", GameObject.FindGameObjectWithTag("Finish"), hand.gameObject);
    }

    // Moves both children from x = 0 to `distance` in two seconds.
    private static AnimationClip MakeSlide(float distance)
    {
        AnimationClip clip = new AnimationClip();
        foreach (string path in new[] { "Left", "Right" })
            clip.SetCurve(path, typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 2, distance));
        return clip;
    }

    private static void CheckAnimation()
    {
        GameObject body = new GameObject("Body", typeof(Animation));
        Transform left = MakeChild(body.transform, "Left"), right = MakeChild(body.transform, "Right");
        AnimationClip near = MakeSlide(2);
        body.SampleAnimation(near, 0.5f);
        Expect("SampleAnimation", left.localPosition.x, 0.5f);

        Animation animation = body.animation;
        animation.AddClip(near, "near");
        animation.AddClip(MakeSlide(20), "far");
        AnimationState lower = animation["near"], upper = animation["far"];
        upper.layer = 1;
        upper.AddMixingTransform(right);
        animation.Play("near");
        animation.Play("far");
        lower.time = upper.time = 1;
        animation.Sample();
        Expect("the child outside the mix", left.localPosition.x, 1f);
        Expect("the child in the mix", right.localPosition.x, 10f);
        upper.blendMode = AnimationBlendMode.Additive;
        animation.Sample();
        Expect("the additive mix", right.localPosition.x, 11f);

        lower.normalizedSpeed = 2;
        Expect("speed", lower.speed, 4f);
        animation.Rewind("far");
        Expect("times after rewinding one", lower.time + " " + upper.time, "1 0");
        animation.Rewind();
        Expect("time after rewinding all", lower.time, 0f);
        Expect("CrossFadeQueued", animation.CrossFadeQueued("near").name, "near - Queued Clone");
        animation.RemoveClip("far");
        Expect("a removed clip", animation.GetClip("far"), null);
        near.ClearCurves();
        body.SampleAnimation(near, 2);
        Expect("sampling a cleared clip", left.localPosition.x, 1f);
        DestroyImmediate(body);
    }
}
