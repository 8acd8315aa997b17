using System;
using OrvelEngine;

// Tries what scripts may do with curves, events and states, and what they may not.
public class Notary : MonoBehaviour
{
    public float seal;
    public AnimationCurve fee;
    private AnimationEvent kept;

    private delegate void Action();

    private static void Try(string what, Action action)
    {
        string result = "allowed";
        try { action(); }
        catch (Exception exception) { result = exception.GetType().Name + " " + exception.Message; }
        Debug.Log("# Notary: " + what + ": " + result);
    }

    private void Start()
    {
        AnimationCurve curve = new AnimationCurve(new Keyframe(2, 5), new Keyframe(0, 1));
        curve.AddKey(1, 3);
        Keyframe[] keys = curve.keys;
        keys[1].value = 9;
        Debug.Log("# Notary: " + curve.length + " " + curve[0].time + " " + curve[1].value + " " + curve.Evaluate(1) + " " +
                  curve.AddKey(new Keyframe(1, 7)) + " " + curve.MoveKey(1, new Keyframe(1.5f, 8)) + " " +
                  curve.postWrapMode);
        curve.postWrapMode = WrapMode.Loop;
        curve.keys = keys;
        Debug.Log("# Notary: " + curve[1].value + " " + curve.postWrapMode + " " + curve.Evaluate(3));
        Try("key 3", () => curve.SmoothTangents(3, 0));
        Try("key -1", () => curve.RemoveKey(-1));

        Debug.Log("# Notary: fee " + fee.length + " " + fee.Evaluate(0.5f) + " " + fee.Evaluate(1.5f));

        AnimationClip clip = new AnimationClip();
        clip.SetCurve("", typeof(Notary), "seal", AnimationCurve.Linear(0, 3, 1, 3));
        Try("no type", () => clip.SetCurve("", null, "seal", curve));
        AnimationEvent sign = new AnimationEvent();
        sign.functionName = "OnSign";
        clip.AddEvent(sign);
        animation.AddClip(clip, "sign");
        Debug.Log("# Notary: " + animation.GetClipCount() + " " + animation["sign"].length + " " +
                  (animation["sign"] == animation["sign"]) + " " + (animation["seal"] == null) + " " +
                  (animation.GetClip("sign").frameRate) + " " + animation.Play("nothing"));
        animation.Play("sign");
    }

    private void OnSign(AnimationEvent sign)
    {
        kept = sign;
        Try("change", () => sign.time = 3);
    }

    private void LateUpdate()
    {
        if (kept == null) return;
        Try("later", () => Debug.Log("# Notary: " + kept.time));
        Debug.Log("# Notary: " + seal);
        animation.Stop("sign");
        kept = null;
    }
}
