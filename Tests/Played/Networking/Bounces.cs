using OrvelEngine;

// State that the script serialises itself.
public class Bounces : MonoBehaviour
{
    public int count;
    public string words = "";

    public static Bounces Of(GameObject ball) { return (Bounces)ball.GetComponent(typeof(Bounces)); }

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
        if (stream.isReading) words = told + (isHigh ? ", high" : "");
    }
}
