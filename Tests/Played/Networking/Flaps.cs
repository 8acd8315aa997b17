using System.Collections;
using OrvelEngine;

// Its owner plays a clip until it has sent a number of events, some of which rewind it. Then he plays a short
// one backwards, three times to its end and three times half way, and at last a fast one while his game
// stutters. All players count the events.
public class Flaps : MonoBehaviour
{
    public int count, foldCount, beatCount;

    private void Awake()
    {
        animation["Flap"].wrapMode = animation["Beat"].wrapMode = WrapMode.Loop;
        animation["Fold"].speed = -1;
    }

    private IEnumerator Start()
    {
        if (!networkView.isMine) yield break;
        animation.Play("Flap");
        while (count < 15) yield return null;
        foreach (float duration in new float[] { 0.4f, 0.4f, 0.4f, 0.1f, 0.1f, 0.1f })
        {
            animation["Fold"].time = animation["Fold"].length;
            animation.Play("Fold");
            yield return new WaitForSeconds(duration);
            animation.Stop();
            yield return new WaitForSeconds(0.2f);
        }
        animation["Beat"].speed = 2;
        animation.Play("Beat");
        for (int i = 0; i < 30; ++i)
        {
            Time.captureFramerate = i % 3 == 0 ? 5 : 30;
            yield return null;
        }
        Time.captureFramerate = 0;
        animation.Stop();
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

    private void OnBeat()
    {
        ++beatCount;
    }
}
