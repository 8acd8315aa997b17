using OrvelEngine;

// Logs the arguments of its remote calls.
public class Listener : MonoBehaviour
{
    [RPC]
    private void Hear(string words, NetworkMessageInfo info)
    {
        bool isRecent = info.timestamp > Network.time - 60 && info.timestamp < Network.time + 60;
        Debug.Log("# " + name + " heard " + info.sender + ": " + words + (isRecent ? "" : " some other day"));
        Guest guest = (Guest)FindObjectOfType(typeof(Guest));
        if (name == "Bush") guest.mayLeave = true;
    }

    [RPC]
    private void HearAll(bool isTrue, int number, float real, string words, NetworkPlayer player, NetworkViewID view,
                         Vector3 place, Quaternion turn, byte[] bytes)
    {
        Debug.Log("# " + name + " heard " + isTrue + " " + number + " " + real + " " + words + " " + player + " "
                  + NetworkView.Find(view).name + " " + place.z + " " + turn.y + " " + bytes.Length + " " + bytes[2]);
    }

    [RPC]
    private void Burst() { Network.Destroy(gameObject); }

    [RPC]
    private void OpenGlade()
    {
        Network.SetLevelPrefix(1);
        Application.LoadLevelAdditive("Glade");
    }

    private void Whisper(string words) { Debug.Log("# " + name + " heard a whisper"); }
}
