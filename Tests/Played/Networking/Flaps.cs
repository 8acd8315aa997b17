using System.Collections;
using OrvelEngine;

// Its owner plays a clip until it has sent a number of events, some of which rewind it, and then a short one
// backwards, three times. All players count the events.
public class Flaps : MonoBehaviour
{
    public int count, foldCount;

    private void Awake()
    {
        animation["Flap"].wrapMode = WrapMode.Loop;
        animation["Fold"].speed = -1;
    }

    private IEnumerator Start()
    {
        if (!networkView.isMine) yield break;
        animation.Play("Flap");
        while (count < 15) yield return null;
        for (int i = 0; i < 3; ++i)
        {
            animation["Fold"].time = animation["Fold"].length;
            animation.Play("Fold");
            yield return new WaitForSeconds(0.4f);
        }
        transform.position = new Vector3(10, 0, 0);
    }

    private void OnFlap()
    {
        ++count;
        if (networkView.isMine && count % 4 == 0) animation.Rewind();
    }

    private void OnFold()
    {
        ++foldCount;
    }
}
