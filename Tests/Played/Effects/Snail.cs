using OrvelEngine;

// Leaves more points at once than a strip can have: its trail records one whenever a camera is asked for a picture.
public class Snail : MonoBehaviour
{
    private void Start()
    {
        var shell = new GameObject("Shell");
        ((TrailRenderer)shell.AddComponent(typeof(TrailRenderer))).startWidth = 3;
        var runner = (MeshFilter)GameObject.Find("Runner").GetComponent(typeof(MeshFilter));
        ((MeshFilter)shell.AddComponent(typeof(MeshFilter))).sharedMesh = runner.sharedMesh;
        Debug.Log("# Shell: " + ((BoxCollider)shell.AddComponent(typeof(BoxCollider))).size);
        Destroy(shell);
    }

    private void Update()
    {
        if (Time.frameCount == 50) Crawl();
        if (Time.frameCount == 60) Destroy(gameObject);
    }

    private void Crawl()
    {
        var blind = (Camera)new GameObject("Blind").AddComponent(typeof(Camera));
        blind.rect = new Rect(0, 0, 0, 0);
        // A hidden trail records its way as well, but takes less time.
        renderer.enabled = false;
        for (int i = 0; i < 33000; ++i) {
            transform.Translate(i % 2 == 0 ? 0.12f : -0.12f, 0, 0);
            blind.Render();
        }
        renderer.enabled = true;
        Destroy(blind.gameObject);
    }
}
