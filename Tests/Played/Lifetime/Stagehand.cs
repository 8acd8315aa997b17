using System.Collections;
using OrvelEngine;

public class Stagehand : MonoBehaviour
{
    private static bool hasStarted;

    private IEnumerator Start()
    {
        if (hasStarted) yield break;
        hasStarted = true;
        DontDestroyOnLoad(gameObject);

        Object clone = Instantiate(GameObject.Find("Hero"));
        Member.logsEnd = true;
        DestroyImmediate(clone);
        Member.logsEnd = false;

        Transform boots = GameObject.Find("Boots").transform;
        DontDestroyOnLoad(boots.gameObject);
        Application.LoadLevel(0);
        yield return null;
        Debug.Log("# kept at " + boots.position.x + (boots.parent ? " with" : " without") + " a parent");

        for (int i = 0; i < 2; ++i) new GameObject("Eye", typeof(Camera), typeof(Viewer));
        GameObject.CreatePrimitive(PrimitiveType.Cube);
        new GameObject("Ball", typeof(SphereCollider), typeof(Rigidbody), typeof(Member));
        gameObject.AddComponent(typeof(Phoenix));
        gameObject.AddComponent(typeof(Signpost));
    }
}
