using OrvelEngine;

// Sows particles on a mesh, and writes down what is gone after a while.
public class Gardener : MonoBehaviour
{
    private static void Write(object text) { Debug.Log("# MeshEmitter: " + text); }

    private void Start()
    {
        Mesh row = new Mesh();
        row.vertices = new Vector3[] { new Vector3(0, 0, 0), new Vector3(1, 0, 0), new Vector3(2, 0, 0), new Vector3(3, 1, 0) };
        row.triangles = new int[] { 0, 1, 3 };
        row.RecalculateNormals();
        foreach (Object found in FindObjectsOfType(typeof(MeshFilter)))
            if (((MeshFilter)found).GetComponent(typeof(ParticleEmitter)) != null) ((MeshFilter)found).sharedMesh = row;

        // One vertex after the other.
        ParticleEmitter emitter = GameObject.Find("Row").particleEmitter;
        emitter.Emit(6);
        emitter.Emit(1);
        string places = "";
        foreach (Particle particle in emitter.particles) places += particle.position.x + " " + particle.velocity.z + ", ";
        Write("x and speed: " + places);

        // Anywhere on a strip that has triangles without area in it.
        row.SetTriangleStrip(new int[] { 0, 0, 0, 1, 3, 3, 3 }, 0);
        emitter = GameObject.Find("Field").particleEmitter;
        emitter.Emit(100);
        int inside = 0;
        foreach (Particle particle in emitter.particles)
            if (particle.position.y >= 0 && particle.position.y <= particle.position.x / 3 + 0.001f) inside++;
        Write("on the strip: " + inside);
        row.SetTriangleStrip(new int[] { 1, 1, 1 }, 0);
        emitter.Emit(1);
        Write("energy without triangles: " + emitter.particles[100].energy);
    }

    private void Update()
    {
        if (Time.frameCount == 20 || Time.frameCount == 100)
            Debug.Log("# Autodestruct: burst " + (GameObject.Find("Burst") != null) + ", trail " +
                      (GameObject.Find("Trail") != null));
    }
}
