using System;
using OrvelEngine;

/// Logs its life-cycle callbacks.
public class Witness : MonoBehaviour {
    void Awake() { Journal.Write(name + " Awake"); }
    void OnEnable() { Journal.Write(name + " OnEnable"); }
    void OnDisable() { Journal.Write(name + " OnDisable"); }
    void Start() { Journal.Write(name + " Start"); }
    void FixedUpdate() { Journal.Write(name + " FixedUpdate"); }
    void Update() { Journal.Write(name + " Update"); }
    void LateUpdate() { Journal.Write(name + " LateUpdate"); }
}

/// Makes another object in its first Update and destroys itself in its second.
public class Founder : MonoBehaviour {
    int updates;

    void Update() {
        Journal.Write("found " + ++updates);
        if (updates == 1) new GameObject("child", typeof(Witness));
        if (updates == 2) DestroyImmediate(gameObject);
    }
    void LateUpdate() { Journal.Write("late " + updates); }
}

/// Disables itself before it was ever enabled.
public class Shy : MonoBehaviour {
    void Awake() {
        Journal.Write("Awake");
        enabled = false;
    }
    void OnEnable() { Journal.Write("OnEnable"); }
    void OnDisable() { Journal.Write("OnDisable"); }
    void Start() { Journal.Write("Start"); }
}

/// Makes a toy that switches its Witness off before that has started, and on again in the same update.
public class ToyMaker : MonoBehaviour {
    void Start() { new GameObject("toy", typeof(Witness), typeof(Toy)); }
}
public class Toy : MonoBehaviour {
    void Start() { Switch(false); }
    void FixedUpdate() { Switch(true); }
    void Switch(bool on) { ((Witness)GetComponent(typeof(Witness))).enabled = on; }
}

public class Clumsy : MonoBehaviour {
    void Update() {
        Journal.Write("before");
        throw new InvalidOperationException("dropped it");
    }
    void LateUpdate() { Journal.Write("after"); }
}

/// Logs how a destroyed object looks to scripts.
public class Mourner : MonoBehaviour {
    static string Look() {
        GameObject lost = new GameObject("lost");
        int id = lost.GetInstanceID();
        Transform transform = lost.transform;
        DestroyImmediate(lost);
        string thrown = "nothing";
        try {
            transform.position = Vector3.zero;
        } catch (NullReferenceException exception) {
            thrown = exception.GetType().Name;
        }
        return string.Join(" ", lost == null, null == lost, lost != null, (bool)lost, lost.Equals(null),
                           lost.Equals("text"), (object)lost == null, lost.GetInstanceID() == id, thrown);
    }
}
