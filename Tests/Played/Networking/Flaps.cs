using OrvelEngine;

// Its owner plays a clip until it has sent a number of events, some of which rewind it. All players count them.
public class Flaps : MonoBehaviour
{
    public int count;

    private void Start()
    {
        if (networkView.isMine) animation.Play("Flap");
    }

    private void OnFlap()
    {
        ++count;
        if (networkView.isMine && count % 4 == 0) animation.Rewind();
    }

    private void LateUpdate()
    {
        if (networkView.isMine && count == 15) animation.Stop();
    }
}
