using OrvelEngine;

// Hangs in the menu, which is loaded anew after each race.
public class Board : MonoBehaviour
{
    [RPC]
    private void Write(string words) { Debug.Log("# the board says: " + words); }
}
