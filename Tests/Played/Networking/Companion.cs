using System;
using System.IO;
using System.Threading;
using OrvelEngine;

// A role in the test. A file in the game's home folder names the active role and the port.
public abstract class Companion : MonoBehaviour
{
    protected abstract string Role { get; }
    protected abstract void Begin(int port);
    protected abstract void Go();

    protected bool isOn;
    protected bool isDone;

    private void Start()
    {
        string home = Environment.GetEnvironmentVariable("ORVEL_HOME");
        string[] words = File.ReadAllText(home + "/role.txt").Split(' ');
        isOn = words[0] == Role;
        if (isOn) Begin(int.Parse(words[1]));
    }

    private void Update()
    {
        if (!isOn) return;
        // Recorded frames are counted, and don't wait for the clock: there have to be some left when the other
        // player comes.
        if (!isDone) Thread.Sleep(100);
        Go();
    }

    protected static void Tell(string words) { Debug.Log("# " + words); }
    protected static bool IsAt(GameObject thing, float x)
    {
        return thing != null && Mathf.Abs(thing.transform.position.x - x) < 0.001f;
    }
}
