using System.Collections;
using OrvelEngine;

// Gives the director its cue in the callbacks of its game object, and keeps what the engine hands out in them.
public class Prompter : MonoBehaviour
{
    public static int timesHeard;

    public static IEnumerator Linger() { yield return Values.Make(typeof(WaitInstruction), true); }

    [RPC]
    private void Hear() { ++timesHeard; }

    private void OnPreCull() { Director.Cue("OnPreCull"); }
    private void OnWillRenderObject() { Director.Cue("OnWillRenderObject"); }
    private void OnPostRender() { Director.Cue("OnPostRender"); }
    private void OnControllerColliderHit(ControllerColliderHit hit) { Values.live.Add(hit); }

    private void OnCollisionStay(Collision collision)
    {
        Values.live.Add(collision);
        Director.Cue("OnCollisionStay");
    }
}
