using OrvelEngine;

// Flies to the right until it is taken back to where it started, as from a pool.
public class Shot : MonoBehaviour
{
    private Vector3 muzzle;

    private void Start() { muzzle = transform.position; }

    private void Update()
    {
        transform.Translate(0.2f, 0, 0);
        if (Time.frameCount != 45) return;
        gameObject.active = false;
        transform.position = muzzle;
        gameObject.active = true;
    }
}
