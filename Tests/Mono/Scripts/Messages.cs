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

/// None of these can take what the engine would pass.
public class Mismatched : MonoBehaviour {
    void OnLevelWasLoaded(object level) { Journal.Write("level"); }
    void OnJointBreak(ref float force) { Journal.Write("break"); }
    void OnParticleCollision(Matrix4x4 other) { Journal.Write("particle"); }
    void OnApplicationQuit<T>() { Journal.Write("quit"); }
    void OnRenderObject(string queue) {}
    void OnRenderImage(RenderTexture source, int destination) {}

    void TakeReference(ref string text) { Journal.Write(text); }
    void SendToReference() { SendMessage("TakeReference", "whole"); }
}

/// Has several methods of each name, told apart by their parameters.
public class Overloaded : MonoBehaviour {
    void Awake(int number) { Journal.Write("wrong Awake"); }
    void Awake() { Journal.Write("Awake"); }
    void OnJointBreak(string wrong) { Journal.Write("wrong break"); }
    void OnJointBreak(float force) { Journal.Write("break " + force); }

    void Hit() { Journal.Write("hit"); }
    void Hit(string by) { Journal.Write("hit by " + by); }
    void Hit(int points) { Journal.Write("hit for " + points); }
    void Hit(float force) { Journal.Write("hit with " + force); }
    void Send() {
        SendMessage("Hit", 2.5f);
        SendMessage("Hit", 2);
        SendMessage("Hit", "a stone");
        SendMessage("Hit", this);
        SendMessage("Hit");
    }
}

/// Calls itself without end: by way of the engine, and on its own.
public class Endless : MonoBehaviour {
    void Echo() {
        SendMessage("Echo");
        SendMessage("Echo");
    }
    void Wander() {
        transform.position += Vector3.one;
        Wander();
    }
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
