using System.Collections;
using System.Collections.Generic;
using OrvelEngine;

// Watches random pages while fingers touch the screen: what no finger is on has to look as it did before, and all has to
// stay in its place.
public class Observer : MonoBehaviour
{
    private const int FirstFrame = 6;
    // Every seventh pixel shows enough of a control.
    private const int PixelStep = 7;

    private static readonly Dictionary<int, Rect> places = new Dictionary<int, Rect>();
    private static Dictionary<int, Rect> firstPlaces;
    private static Color[] firstPicture;

    // The pages call this for each control that they draw.
    public static void NoteControl(int control, Rect position) { places[control] = GUIClip.Unclip(position); }

    public static bool IsTouched(Rect place)
    {
        foreach (iPhoneTouch touch in iPhoneInput.touches)
            if (place.Contains(new Vector2(touch.position.x, Screen.height - touch.position.y))) return true;
        return false;
    }

    private IEnumerator Start()
    {
        for (;;)
        {
            places.Clear();
            yield return new WaitForEndOfFrame();
            if (Time.frameCount < FirstFrame) continue;
            Color[] picture = Photograph();
            if (firstPicture == null)
            {
                firstPicture = picture;
                firstPlaces = new Dictionary<int, Rect>(places);
            }
            ComparePlaces();
            ComparePictures(picture);
        }
    }

    private static Color[] Photograph()
    {
        var picture = new Texture2D(Screen.width, Screen.height, TextureFormat.RGB24, false);
        picture.ReadPixels(new Rect(0, 0, Screen.width, Screen.height), 0, 0, false);
        Color[] pixels = picture.GetPixels(0);
        DestroyImmediate(picture);
        return pixels;
    }

    private static void ComparePlaces()
    {
        foreach (int control in firstPlaces.Keys)
        {
            Rect place;
            if (!places.TryGetValue(control, out place)) Tell("control " + control + " is missing");
            else if (place != firstPlaces[control]) Tell("control " + control + " is at " + place);
        }
    }

    private static void ComparePictures(Color[] picture)
    {
        List<Rect> touched = new List<Rect>(firstPlaces.Values).FindAll(IsTouched);
        for (int i = 0; i < picture.Length; i += PixelStep)
        {
            Color now = picture[i], first = firstPicture[i];
            if (now.r == first.r && now.g == first.g && now.b == first.b) continue;
            var point = new Vector2(i % Screen.width, Screen.height - 1 - i / Screen.width);
            if (touched.Exists(place => place.Contains(point))) continue;
            Tell("another colour at " + point);
            return;
        }
    }

    private static void Tell(string what) { Debug.Log("# frame " + Time.frameCount + ": " + what); }
}
