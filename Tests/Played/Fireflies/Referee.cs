using OrvelEngine;

/// <summary>Sits on the player and tells whenever something has changed in the level.</summary>
public class Referee : MonoBehaviour {
    private LevelTimerAndFinish level;
    private GameObject sign;
    private Material glass;
    private CharacterController mover;
    private string lastCounts, lastMessage = "";
    private bool wasShown, wasLit = true, wasInAir;
    private float takeOff, highest;

    private void Start() {
        level = (LevelTimerAndFinish)GetComponent(typeof(LevelTimerAndFinish));
        mover = (CharacterController)collider;
        sign = GameObject.Find("Sign");
        glass = GameObject.Find("Light").renderer.material;
    }

    private static void Tell(string text) { Debug.Log("# " + text); }

    private void Update() {
        string counts = level.carriedCount + " carried, " + level.depositedCount + " brought";
        if (counts != lastCounts)
            Tell(lastCounts = counts);

        bool isShown = sign && sign.active;
        if (isShown != wasShown)
            Tell((wasShown = isShown) ? "the sign is shown" : "the sign is gone");

        bool isLit = glass.GetColor("_Color").a > 0.5f;
        if (isLit != wasLit)
            Tell((wasLit = isLit) ? "the lantern is lit" : "the lantern is dark");

        var message = GameObject.Find("Message(Clone)");
        string text = message ? message.guiText.text.Replace('\n', ' ') : "";
        if (text != lastMessage) {
            lastMessage = text;
            if (text != "")
                Tell(text);
        }

        if (mover.isGrounded && wasInAir)
            Tell("jumped " + (highest - takeOff).ToString("0.0"));
        wasInAir = !mover.isGrounded;
        if (!wasInAir)
            takeOff = highest = transform.position.y;
        highest = Mathf.Max(highest, transform.position.y);
    }
}
