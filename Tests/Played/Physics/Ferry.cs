using OrvelEngine;

// Crosses 4 metres in steps of physics, with a passenger that stands on its deck and wears a hat.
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
        Transform passenger = transform.Find("Passenger");
        Debug.Log("# the passenger is " + passenger.localPosition.x.ToString("0.0") + " off its place, its hat " +
                  passenger.Find("Hat").localPosition.x.ToString("0.0"));
    }
}
