using OrvelEngine;

/// <summary>Tells where the character stops and takes off, and how often the level has ended.</summary>
public class Walker : MonoBehaviour {
    private CharacterController mover;
    private bool walked, wasInAir;
    private int lastMessages;

    private void Start() { mover = (CharacterController)collider; }

    private void LateUpdate() {
        Vector3 velocity = mover.velocity;
        bool walks = new Vector2(velocity.x, velocity.z).length > 0.1f;
        if (walked && !walks)
            Debug.Log("# stands at " + transform.position.x.ToString("0") + " " + transform.position.z.ToString("0"));
        walked = walks;
        if (!mover.isGrounded && !wasInAir)
            Debug.Log("# in the air");
        wasInAir = !mover.isGrounded;

        int messages = 0;
        foreach (GUIText text in FindObjectsOfType(typeof(GUIText)))
            messages += text.name == "Message(Clone)" ? 1 : 0;
        if (messages != lastMessages)
            Debug.Log("# messages: " + (lastMessages = messages));
    }
}
