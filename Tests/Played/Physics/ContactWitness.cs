using OrvelEngine;

// Logs the trigger and collision messages of its game object.
public class ContactWitness : MonoBehaviour {
    private void Write(string what, string other) => Debug.Log("# " + name + " " + what + " " + other);

    private void OnTriggerEnter(Collider other) => Write("is entered by", other.name);
    private void OnTriggerExit(Collider other) => Write("is left by", other.name);
    private void OnCollisionEnter(Collision collision) {
        ContactPoint contact = collision.contacts[0];
        Write("is hit by", collision.gameObject.name + " at " + collision.relativeVelocity.y.ToString("0") +
              ", its " + contact.thisCollider.name + " by the " + contact.otherCollider.name + " from " +
              contact.normal.y.ToString("0"));
    }
    private void OnCollisionExit(Collision collision) => Write("is free of", collision.gameObject.name);
}
