using OrvelEngine;

// Pushes its game object over the ground, the way the first finger on the screen moves.
public class FollowFinger : MonoBehaviour
{
    // Metres for a movement over the whole width of the screen.
    public float reach = 8;

    private void Update()
    {
        if (iPhoneInput.touchCount == 0) return;
        Vector2 movement = iPhoneInput.GetTouch(0).deltaPosition * (reach / Screen.width);
        transform.position += new Vector3(movement.x, 0, movement.y);
    }
}
