using OrvelEngine;

// Creates objects that outlive the level by their hide flag, the first time that the level is loaded.
public class SurvivorMaker : MonoBehaviour
{
    private static bool isDone;

    private static GameObject Keep(GameObject target, float x, float y)
    {
        target.transform.position = new Vector3(x, y, 0);
        target.hideFlags = HideFlags.Kept;
        return target;
    }

    private void Start()
    {
        if (isDone) return;
        isDone = true;
        Keep(GameObject.CreatePrimitive(PrimitiveType.Cube), 0, 5.8f);
        Keep(new GameObject("Sun", typeof(Light)), 0, 0).light.type = LightType.Directional;
        var glow = new GameObject("Glow");
        glow.AddComponent("Halo");
        Keep(glow, 0, 0);
        Keep((GameObject)Instantiate(Resources.Load("Lamp")), 0, -5.8f);
        Keep(new GameObject("Survivor", typeof(ConstantForce), typeof(Survivor)), 100, 0);
        new GameObject("Comet", typeof(TrailRenderer), typeof(Comet)).transform.position = new Vector3(-4, 9, 0);
    }
}

// Flies at the top of the first level, and at the bottom of the next.
public class Comet : MonoBehaviour
{
    private void Start() { DontDestroyOnLoad(gameObject); }
    private void Update() { transform.Translate(0.2f, 0, 0); }
    private void OnLevelWasLoaded(int level) { transform.position = new Vector3(-4, -9, 0); }
}

public class Survivor : MonoBehaviour
{
    private int frames;
    private bool hadUpdate, hadFixedUpdate, hadLateUpdate;

    private void OnEnable() { Debug.Log("# OnEnable"); }
    private void FixedUpdate() { hadFixedUpdate = true; }
    private void LateUpdate() { hadLateUpdate = true; }

    private void Update()
    {
        hadUpdate = true;
        if (++frames == 4) Application.LoadLevel(0);
    }

    private void OnLevelWasLoaded(int level)
    {
        hadUpdate = hadFixedUpdate = hadLateUpdate = false;
        ((ConstantForce)GetComponent(typeof(ConstantForce))).force = Vector3.axisX;
    }

    private void OnApplicationQuit()
    {
        Debug.Log("# Update " + hadUpdate + ", FixedUpdate " + hadFixedUpdate + ", LateUpdate " + hadLateUpdate +
                  ", force " + (rigidbody.velocity.x > 0));
    }
}
