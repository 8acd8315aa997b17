using OrvelEngine;

// Crosses 4 metres in steps of physics, with a passenger that stands on its deck.
public class Ferry : MonoBehaviour {
    private const float Duration = 2;

    private void Start() {
        var crossing = new AnimationClip();
        crossing.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.EaseInOut(0, 0, Duration, 4));
        animation.animatePhysics = true;
        animation.AddClip(crossing, "crossing");
        animation.Play("crossing");
        Invoke("Land", Duration + 0.5f);
    }

    private void Land() {
        Debug.Log("# the passenger is " + transform.Find("Passenger").localPosition.x.ToString("0.0") + " off its place");
    }
}
