using OrvelEngine;

// Can be called by other players.
public class Remote : MonoBehaviour
{
    public static object[] Arguments()
    {
        return new object[] { true, -5, 2.5f, "gr\u00fc\u00df dich", new NetworkPlayer(), NetworkViewID.unassigned,
            new Vector3(1, 2, 3), new Quaternion(0, 1, 0, 0), new byte[] { 1, 2, 255 } };
    }

    [RPC]
    private void Overwrite(ref bool isTrue)
    {
        Journal.Write("overwritten");
    }

    private void Hear()
    {
        Journal.Write("heard nothing");
    }

    [RPC]
    private void Hear(bool isTrue, int number, float real, string words, NetworkPlayer player, NetworkViewID view,
                      Vector3 place, Quaternion turn, byte[] bytes, NetworkMessageInfo info)
    {
        Journal.Write(isTrue + " " + number + " " + real + " " + words + " " + player + " " + view + " " + place + " "
                      + turn.y + " " + bytes.Length + " from " + info.sender + " at " + info.timestamp);
    }
}
