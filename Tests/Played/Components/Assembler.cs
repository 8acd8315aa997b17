using System;
using OrvelEngine;

[RequiredComponents(typeof(Rigidbody), typeof(Wheel))]
public class Cart : MonoBehaviour {}

[RequiredComponents(typeof(Cart))]
public class Wheel : MonoBehaviour {}

// The engine has hidden components of these names.
public class Halo : MonoBehaviour {}
public class Filter : MonoBehaviour {}

public class Pool<T> : MonoBehaviour {}

namespace Garden
{
    public class Switch : MonoBehaviour {}
    public class Sprinkler : MonoBehaviour
    {
        public class Nozzle : MonoBehaviour {}

        public Switch tap;
        private void Start() { if (tap) Debug.Log("# sprinkler: " + tap + " " + gameObject.AddComponent(typeof(Nozzle))); }
    }
}

public class Switch : MonoBehaviour
{
    private void OnDisable() { Debug.Log("# switch: " + name + " off"); }
}

public class Trap : MonoBehaviour
{
    private void OnTriggerEnter(Collider other)
    {
        DestroyImmediate(other.gameObject);
        Debug.Log("# trap: ball survives " + (other != null));
    }
}

// Adds and removes components, and uses tags and layers.
public class Assembler : MonoBehaviour
{
    private static void LogComponents(GameObject target)
    {
        string line = "# add:";
        foreach (Component component in target.GetComponents(typeof(Component)))
            line += " " + component.GetType().ToString().Replace("OrvelEngine.", "");
        Debug.Log(line);
    }

    private static GameObject Build(params string[] classNames)
    {
        var target = new GameObject("Thing");
        foreach (string className in classNames) target.AddComponent(className);
        LogComponents(target);
        return target;
    }

    private static void Remove(GameObject target, Type type)
    {
        DestroyImmediate(target.GetComponent(type));
        LogComponents(target);
    }

    private void Start()
    {
        Build("OrvelEngine.Rigidbody", "Rigidbody", "AudioSource", "AudioSource", "Material", "Nonsense", "ParticleEmitter");
        Build("Halo", "Filter", "OrvelEngine.Halo", "Pool`1");
        LogComponents(new GameObject("Lawn", typeof(Garden.Switch), typeof(Garden.Sprinkler)));
        GameObject hinged = Build("HingeJoint", "HingeJoint", "ConstantForce");
        Remove(hinged, typeof(Rigidbody));
        Remove(hinged, typeof(ConstantForce));
        GameObject cart = Build("Cart", "Wheel");
        Remove(cart, typeof(Rigidbody));
        Remove(cart, typeof(Wheel));
        Remove(cart, typeof(Wheel));

        GameObject pit = GameObject.FindWithTag("Trap");
        tag = "Goal";
        Debug.Log("# tag: " + pit.name + " " + pit.tag + " " + CompareTag("Goal") + " " + GameObject.FindWithTag("Goal").name);
        try { tag = "Gaol"; } catch (Exception e) { Debug.Log("# tag: " + e.Message + " " + tag); }
        Debug.Log("# tag: " + LayerMask.LayerToName(pit.layer) + " " + LayerMask.NameToLayer("Ground") + " " +
                  LayerMask.NameToLayer("Sky") + " [" + LayerMask.LayerToName(-1) + "]");

        var root = new GameObject("root", typeof(Switch));
        var leaf = new GameObject("leaf", typeof(Switch));
        leaf.transform.parent = root.transform;
        root.SetActiveWithChildren(false);
        root.SetActiveWithChildren(true);
        Debug.Log("# switch: " + root.active + " " + leaf.active);
    }
}
