using System.Collections;
using OrvelEngine;

// Preferences, random numbers, clocks, and what the player tells about itself.
public class ServiceChecks : Checks
{
    private IEnumerator Start()
    {
        CheckPreferences();
        CheckRandomNumbers();
        CheckPlayer();
        CheckDevice();
        CheckWhatOnlyEditorsOffer();
        yield return StartCoroutine(CheckKeyboard());
        Expect("timeSinceLevelLoad in the first level", Time.timeSinceLevelLoad, Time.time);
        Expect("fixedTime is less than a step behind", Mathf.Abs(Time.time - Time.fixedTime) <= Time.fixedDeltaTime, true);
        float start = Time.realtimeSinceStartup;
        yield return null;
        Expect("real time of a recorded frame", Time.realtimeSinceStartup - start, 1 / 30f);
        Finish();
    }

    private static void CheckPreferences()
    {
        PlayerPrefs.SetInt("a", 1);
        PlayerPrefs.SetString("b", "two");
        PlayerPrefs.DeleteKey("a");
        Expect("keys after DeleteKey", PlayerPrefs.HasKey("a") + " " + PlayerPrefs.HasKey("b"), "False True");
        PlayerPrefs.DeleteAll();
        Expect("a string after DeleteAll", PlayerPrefs.GetString("b"), "");
        Expect("null as the default string", PlayerPrefs.GetString("b", null), null);
    }

    private static void CheckRandomNumbers()
    {
        const int Count = 200;
        Expect("the first seed of every run with recorded input", Random.seed, 12345);
        Random.seed = 7;
        Vector3 first = Random.onUnitSphere, sum = Vector3.zero;
        int largest = 0;
        for (int i = 0; i < Count; ++i) {
            Vector3 direction = Random.onUnitSphere, inside = Random.insideUnitSphere;
            Vector2 inCircle = Random.insideUnitCircle;
            Expect("length of onUnitSphere", Vector3.Dot(direction, direction), 1f);
            Expect("insideUnitSphere is inside", inside.lengthSquared <= 1, true);
            Expect("insideUnitCircle is inside", inCircle.lengthSquared <= 1, true);
            Expect("Range excludes its upper end", Random.Range(4, 5), 4);
            largest = Mathf.Max(largest, Random.Range(0, 1000000));
            Quaternion rotation = Random.rotation;
            Expect("length of rotation", Quaternion.Dot(rotation, rotation), 1f);
            sum += direction + inside + new Vector3(inCircle.x, inCircle.y, 0);
        }
        Expect("the mean is near the centre", (sum / Count).lengthSquared < 0.05f, true);
        Expect("large ranges are used up to their end", largest > 900000, true);
        Random.seed = 7;
        Expect("the first value after the same seed", Random.onUnitSphere, first);
    }

    private static IEnumerator CheckKeyboard()
    {
        iPhoneKeyboard keyboard = iPhoneKeyboard.Open("old");
        keyboard.text = "new";
        Expect("the open keyboard", keyboard.text + " " + keyboard.active + " " + keyboard.done, "new True False");
        iPhoneKeyboard other = iPhoneKeyboard.Open("other");
        Expect("the texts of two keyboards", keyboard.text + " " + other.text, "new other");
        keyboard.active = true;
        Expect("the texts when the first is shown again", keyboard.text + " " + other.text, "new other");
        yield return null;
        Expect("the keyboard's area", iPhoneKeyboard.visible + " " + iPhoneKeyboard.area.width, "True 320");
        keyboard.active = false;
        yield return null;
        Expect("the closed keyboard", keyboard.active + " " + keyboard.done + " " + iPhoneKeyboard.visible, "False True False");
    }

    private static void CheckPlayer()
    {
        Expect("loadable levels", Application.CanStreamedLevelBeLoaded(0) + " " + Application.CanStreamedLevelBeLoaded(1), "True False");
        Expect("an unknown streamed level", Application.CanStreamedLevelBeLoaded("Nowhere"), false);
        Expect("stream progress", Application.GetStreamProgressForLevel(0), 1f);
        Expect("dataPath holds the scripts", System.IO.File.Exists(Application.dataPath + "/OrvelEngine.dll"), true);
        Expect("the encoding of the system", System.Text.Encoding.Default.WebName, "utf-8");
        Expect("versions are ordered", Application.GetNumericOrvelVersion("1.5.0") < Application.GetNumericOrvelVersion("1.5.1"), true);
        Expect("graphicsDeviceVersion", SystemInfo.graphicsDeviceVersion.StartsWith("OpenGL ES"), true);
        Expect("GPU programs or shadows", SystemInfo.supportsVertexPrograms || SystemInfo.supportsShadows, false);
        Resolution screen = Screen.currentResolution;
        Expect("currentResolution", screen.width + " " + screen.height + " " + screen.refreshRate, "320 480 60");

        QualitySettings.currentLevel = QualityLevel.Beautiful;
        QualitySettings.IncreaseLevel();
        QualitySettings.IncreaseLevel();
        QualitySettings.DecreaseLevel();
        Expect("the level below the highest", QualitySettings.currentLevel, QualityLevel.Beautiful);

        Application.ExternalCall("greet", 1, "a");
        Application.ExternalCall("list", new[] { 2.5f, 3 }, "\"", null);
        Application.ExternalEvaluate("go()");
    }

    private static void CheckDevice()
    {
        Expect("the system", iPhoneSettings.systemName + " " + iPhoneSettings.systemVersion, "Linux 3.0");
        Expect("generation of a computer", (int)iPhoneSettings.generation, 0);
        Expect("length of uniqueIdentifier", iPhoneSettings.uniqueIdentifier.Length, 40);
        Expect("the processor", SystemInfo.processorCount + " " + SystemInfo.processorType, "1 ARMv6");
        Expect("operatingSystem", SystemInfo.operatingSystem, "OS X");
        Expect("memory", SystemInfo.systemMemorySize + " " + SystemInfo.graphicsMemorySize, "90 24");
        Expect("the graphics device has names", SystemInfo.graphicsDeviceName != "" && SystemInfo.graphicsDeviceVendor != "", true);
        Expect("colour targets", SystemInfo.SupportsRenderTextureFormat(RenderTextureFormat.ARGB32), true);
        Expect("depth targets", SystemInfo.SupportsRenderTextureFormat(RenderTextureFormat.Depth), false);
        Expect("platform", Application.platform, RuntimePlatform.IPhonePlayer);
        Screen.lockCursor = true;
        Screen.fullScreen = false;
        Expect("lockCursor and fullScreen", Screen.lockCursor + " " + Screen.fullScreen, "False True");
    }

    private static void CheckWhatOnlyEditorsOffer()
    {
        Gizmos.color = Color.red;
        Gizmos.matrix = Matrix4x4.Scaling(Vector3.one * 2);
        Expect("Gizmos.color", Gizmos.color, Color.white);
        Expect("Gizmos.matrix", Gizmos.matrix, Matrix4x4.identity);
        Expect("LoadAssetAtPath", Resources.LoadAssetAtPath("Level.json", typeof(TextAsset)), null);
        try {
            Expect("a movie texture without an engine object", new MovieTexture().isPlaying, "an exception");
        } catch (System.NullReferenceException) {
        }
    }
}
