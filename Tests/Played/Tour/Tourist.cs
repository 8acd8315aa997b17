using System;
using System.Collections;
using System.IO;
using OrvelEngine;
using Object = OrvelEngine.Object;

/// <summary>
/// Changes levels while recorded fingers play them. The test gives its orders as the phone's tilt: y is the one level
/// to visit, or 0 for round after round of all of them, and z is the number of frames to stay in a level.
/// </summary>
public class Tourist : MonoBehaviour {
    private int framesPerLevel;

    private static int EmptyLevel => Application.levelCount - 1;

    private IEnumerator Start() {
        DontDestroyOnLoad(gameObject);
        yield return null;
        int onlyLevel = (int)iPhoneInput.acceleration.y;
        framesPerLevel = (int)iPhoneInput.acceleration.z;
        if (onlyLevel != 0) {
            yield return StartCoroutine(Visit(onlyLevel));
            Application.LoadLevel(EmptyLevel);
            yield return null;
            Debug.Log("# left the level");
            yield break;
        }
        while (true) {
            foreach (int level in ShuffleLevels())
                yield return StartCoroutine(Visit(level));
            Application.LoadLevel(EmptyLevel);
            yield return null;
            yield return null;
            Debug.Log("# round: " + FindObjectsOfTypeAll(typeof(Object)).Length + " objects, " + GetResidentKilobytes() +
                      " kB");
        }
    }

    private IEnumerator Visit(int level) {
        Application.LoadLevel(level);
        for (int frame = 0; frame < framesPerLevel; ++frame)
            yield return null;
    }

    // The game reseeds the engine's random numbers in each level, so the order comes from a generator of its own.
    private static int[] ShuffleLevels() {
        var random = new System.Random(Time.frameCount);
        var levels = new int[EmptyLevel - 1];
        for (int i = 0; i < levels.Length; ++i) {
            int other = random.Next(i + 1);
            levels[i] = levels[other];
            levels[other] = i + 1;
        }
        return levels;
    }

    private static string GetResidentKilobytes() {
        using (var status = new StreamReader("/proc/self/status")) {
            string line;
            do {
                line = status.ReadLine();
            } while (!line.StartsWith("VmRSS:", StringComparison.Ordinal));
            return line.Split(new[] { ' ', '\t' }, StringSplitOptions.RemoveEmptyEntries)[1];
        }
    }
}
