using OrvelEngine;

// State that the script serialises itself.
public class Bounces : MonoBehaviour
{
    public int count;
    public string words = "";
    private char grade;
    private short spin;
    private float height;
    private Vector3 place;
    private Quaternion turn;
    private NetworkPlayer catcher;
    private NetworkViewID landedOn;
    private string song = "";

    public static Bounces Of(GameObject ball) { return (Bounces)ball.GetComponent(typeof(Bounces)); }

    public void Land(NetworkPlayer player)
    {
        count = 7;
        grade = '\u01e9';
        spin = -300;
        height = 1.25f;
        place = new Vector3(4, 5, 6);
        turn = new Quaternion(0, 0, 1, 0);
        catcher = player;
        landedOn = GameObject.Find("Bush").networkView.viewID;
        song = new string('a', 5000);
    }

    // A guest's ball is made just before its first state arrives.
    private void Start() { count = 0; }

    private void OnNetworkInstantiate(NetworkMessageInfo info)
    {
        Debug.Log("# " + name + " made for " + info.sender + " at " + transform.position);
    }

    private void OnSerializeNetworkView(BitStream stream, NetworkMessageInfo info)
    {
        bool isHigh = count > 5;
        string told = count + " bounces";
        stream.Serialize(ref count);
        stream.Serialize(ref isHigh);
        stream.Serialize(ref told);
        stream.Serialize(ref grade);
        stream.Serialize(ref spin);
        stream.Serialize(ref height);
        stream.Serialize(ref place);
        stream.Serialize(ref turn);
        stream.Serialize(ref catcher);
        stream.Serialize(ref landedOn);
        stream.Serialize(ref song);
        if (!stream.isReading || stream.isWriting) return;
        words = told + (isHigh ? ", high, " : ", ") + (int)grade + " " + spin + " " + height + " " + place + " "
                + turn.z + " " + catcher + " " + NetworkView.Find(landedOn).name + " " + info.networkView.name + " "
                + song.Length;
    }
}
