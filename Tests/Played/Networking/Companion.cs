using System;
using System.Collections;
using System.IO;
using System.Threading;
using OrvelEngine;

// A role in the test. A file in the game's home folder names the active role and the port.
public abstract class Companion : MonoBehaviour
{
    protected abstract string Role { get; }
    protected abstract IEnumerator Act(int port);

    protected bool isOn;
    private bool isDone;

    protected static string Home { get { return Environment.GetEnvironmentVariable("ORVEL_HOME"); } }

    private IEnumerator Start()
    {
        string[] words = File.ReadAllText(Home + "/role.txt").Split(' ');
        isOn = words[0] == Role;
        if (!isOn) yield break;
        yield return StartCoroutine(Act(int.Parse(words[1])));
        isDone = true;
    }

    private void Update()
    {
        // Recorded frames are counted, and don't wait for the clock: there have to be some left when the other
        // player answers.
        if (isOn && !isDone) Thread.Sleep(50);
    }

    protected static void Tell(string words) { Debug.Log("# " + words); }
    protected static NetworkView ViewOf(string name) { return GameObject.Find(name).networkView; }
    protected static bool IsAt(string name, float x)
    {
        GameObject thing = GameObject.Find(name);
        return thing != null && Mathf.Abs(thing.transform.position.x - x) < 0.001f;
    }
}
