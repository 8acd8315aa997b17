using System;
using System.Collections;
using System.IO;
using System.Runtime.InteropServices;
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
            Debug.Log("# round: " + CountObjects() + " objects, " + GetAllocatedKilobytes() + " kB allocated, " +
                      GetResidentKilobytes() + " kB resident");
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

    // The GUI makes its shaders and their materials on first use, in whichever round that is, so they are not counted.
    private static int CountObjects() {
        int count = 0;
        foreach (Object item in FindObjectsOfTypeAll(typeof(Object))) {
            bool isOfGUI = (item is Shader || item is Material) && item.name.IndexOf("GUI", StringComparison.Ordinal) >= 0;
            if (!isOfGUI) ++count;
        }
        return count;
    }

    // The C library's struct mallinfo2, in bytes.
    [StructLayout(LayoutKind.Sequential)]
    private struct HeapInfo {
        public long arena, ordblks, smblks, hblks, hblkhd, usmblks, fsmblks, uordblks, fordblks, keepcost;
    }

    [DllImport("libc.so.6", EntryPoint = "mallinfo2")]
    private static extern HeapInfo GetHeapInfo();

    // What is in use in the managed and the native heap, including the large blocks that malloc maps separately.
    private static long GetAllocatedKilobytes() {
        long managed = GC.GetTotalMemory(true);
        HeapInfo heap = GetHeapInfo();
        return (managed + heap.uordblks + heap.hblkhd) / 1024;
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
