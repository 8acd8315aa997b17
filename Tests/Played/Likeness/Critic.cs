using System.Collections;
using OrvelEngine;

// Changes a scene at random for a while. Then a fresh copy of the scene has to look the same, also while no draws are
// merged, and each camera alone has to show what it shows among the others. The seed is the tilt along x.
public class Critic : MonoBehaviour
{
    private const int Changes = 80;
    // Edges that meet the middle of a pixel may be rounded to either side.
    private const int EdgePixels = 4;
    private static readonly WaitForEndOfFrame Frame = new WaitForEndOfFrame();

    private IEnumerator Start()
    {
        // The accelerometer is read before the first frame.
        yield return null;
        var troupe = new Troupe(Mathf.RoundAsInt(iPhoneInput.acceleration.x));
        for (int i = 0; i < Changes; ++i)
        {
            troupe.Change();
            if (i % 3 == 0) yield return null;
        }
        yield return Frame;
        yield return Frame;
        Color[] changed = Photograph(WholeScreen);

        troupe.ReplaceByCopy();
        yield return Frame;
        yield return Frame;
        Color[] fresh = Photograph(WholeScreen);
        Compare("the copy", changed, fresh);
        if (CountDifferences(fresh, new Color[fresh.Length]) < fresh.Length / 10) Debug.Log("# little to see");

        int threshold = iPhoneSettings.dynamicDrawCallBatchingThreshold;
        iPhoneSettings.dynamicDrawCallBatchingThreshold = 0;
        yield return Frame;
        Compare("unmerged", fresh, Photograph(WholeScreen), EdgePixels);
        iPhoneSettings.dynamicDrawCallBatchingThreshold = threshold;
        yield return Frame;

        Camera[] cameras = Camera.allCameras;
        var together = new Color[cameras.Length][];
        for (int i = 0; i < cameras.Length; ++i) together[i] = Photograph(cameras[i].pixelRect);
        for (int i = 0; i < cameras.Length; ++i)
        {
            foreach (Camera other in cameras) other.enabled = other == cameras[i];
            yield return Frame;
            yield return Frame;
            Compare(cameras[i].name + " alone", together[i], Photograph(cameras[i].pixelRect));
        }
        Debug.Log("# done");
        Application.Quit();
    }

    private static Rect WholeScreen { get { return new Rect(0, 0, Screen.width, Screen.height); } }

    private static Color[] Photograph(Rect part)
    {
        var picture = new Texture2D((int)part.width, (int)part.height, TextureFormat.RGB24, false);
        picture.ReadPixels(part, 0, 0, false);
        Color[] pixels = picture.GetPixels(0);
        DestroyImmediate(picture);
        return pixels;
    }

    private static int CountDifferences(Color[] a, Color[] b)
    {
        // Sums of the same numbers in another order may be rounded differently.
        const float Tolerance = 4.5f / 255;
        int count = 0;
        for (int i = 0; i < a.Length; ++i)
            if (Mathf.Abs(a[i].r - b[i].r) > Tolerance || Mathf.Abs(a[i].g - b[i].g) > Tolerance ||
                Mathf.Abs(a[i].b - b[i].b) > Tolerance) ++count;
        return count;
    }

    private static void Compare(string what, Color[] expected, Color[] seen, int allowed = 0)
    {
        int count = CountDifferences(expected, seen);
        if (count > allowed) Debug.Log("# " + what + ": " + count + " pixels differ");
    }
}
