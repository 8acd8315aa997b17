using OrvelEngine;

public class Receiver : MonoBehaviour {
    void Plain() { Journal.Write(name + " plain"); }
    void TakeInt(int value) { Journal.Write(name + " int " + value); }
    void TakeFloat(float value) { Journal.Write(name + " float " + value); }
    void TakeObject(Transform value) { Journal.Write(name + " object " + (value ? value.name : "none")); }

    void OnLevelWasLoaded(int level) { Journal.Write(name + " level " + level); }
    void OnJointBreak(float force) { Journal.Write(name + " break " + force); }
    void OnParticleCollision(GameObject other) { Journal.Write(name + " particle " + other.name); }
    void OnApplicationQuit() { Journal.Write(name + " quit"); }
    void OnApplicationPause(string wrong) {}
}

public class Sender : MonoBehaviour {
    void Send() {
        SendMessage("Plain", 5);
        SendMessage("TakeInt", 2.75f);
        SendMessage("TakeFloat", 3);
        SendMessage("TakeObject", transform);
        SendMessage("TakeObject");
        SendMessage("Nobody");
    }
    void SendUpwards() { SendMessageUpwards("Plain"); }
    void Broadcast() { BroadcastMessage("Plain"); }
    void SendWrong() { SendMessage("TakeInt", "text"); }
}
