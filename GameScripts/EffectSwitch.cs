using OrvelEngine;

/// <summary>
/// The zone where the player deposits pickups. It glows while a collider is inside. Its children point to it from when
/// the player's hands are full until it is first entered.
/// </summary>
public class EffectSwitch : MonoBehaviour {
    public ParticleEmitter[] emitters;
    /// <summary>Fades in and out with the zone.</summary>
    public GameObject messageTarget;

    private bool childrenRemoved;

    private void Start() {
        SetEmitting(false);
        SendSwitchedOff();
        foreach (Transform child in transform)
            child.gameObject.SetActiveWithChildren(false);
    }

    public void SwitchOn() {
        if (!childrenRemoved)
            gameObject.SetActiveWithChildren(true);
        messageTarget.SendMessage("FadeMaterialsIn");
    }

    private void SendSwitchedOff() { messageTarget.SendMessage("FadeMaterialsOut"); }

    private void OnTriggerEnter(Collider other) {
        SwitchOn();
        SetEmitting(true);
        other.SendMessage("DepositCarried");
        if (childrenRemoved)
            return;
        foreach (Transform child in transform)
            Destroy(child.gameObject);
        childrenRemoved = true;
    }

    private void OnTriggerExit(Collider other) {
        SetEmitting(false);
        SendSwitchedOff();
    }

    private void SetEmitting(bool emit) {
        foreach (ParticleEmitter emitter in emitters)
            emitter.emit = emit;
    }
}
