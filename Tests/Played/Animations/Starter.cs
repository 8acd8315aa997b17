using OrvelEngine;

// Plays a clip from one kind of callback after the other, and writes down for which the event at its start came.
public class Starter : MonoBehaviour
{
    private string caller = "";
    private string heard = "";

    private void FixedUpdate() { Play("FixedUpdate", 10); }
    private void Update() { Play("Update", 15); }
    private void LateUpdate() { Play("LateUpdate", 20); }

    private void OnGUI()
    {
        Play("OnGUI", 25);
        if (Time.frameCount == 30 && caller != "") Debug.Log("# " + name + ":" + heard);
        if (Time.frameCount == 30) caller = "";
    }

    private void Play(string from, int frame)
    {
        if (Time.frameCount != frame || caller == from) return;
        caller = from;
        animation.Stop();
        animation.Play();
    }

    private void OnCall() { heard += " " + caller; }
}
