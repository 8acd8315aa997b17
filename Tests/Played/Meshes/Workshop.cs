using OrvelEngine;

// Makes, changes and draws meshes.
public class Workshop : MonoBehaviour
{
    public Material paint;
    private Mesh square;

    private static void Write(object text) { Debug.Log("# " + text); }

    private void Start()
    {
        MeshFilter filter = GetComponent(typeof(MeshFilter)) as MeshFilter;
        Mesh cube = filter.sharedMesh;
        Write(cube.name + " " + cube.vertexCount + " " + cube.triangles.Length + " " + cube.bounds.size);
        Write(filter.mesh.name + " " + (filter.mesh == filter.sharedMesh) + " " + (filter.mesh == cube));

        square = new Mesh();
        square.vertices = new Vector3[] {
            new Vector3(-1, -1, 0), new Vector3(-1, 1, 0), new Vector3(1, 1, 0), new Vector3(1, -1, 0)
        };
        square.triangles = new int[] { 0, 1, 2, 0, 2, 3 };
        square.RecalculateNormals();
        Write(square.normals[3] + " " + square.bounds.extents + " " + square.uv.Length);
        square.uv = new Vector2[1];
        square.SetTriangles(new int[] { 0, 1, 9 }, 0);
        Write(square.triangles.Length);
        foreach (System.Action clear in new System.Action[] { () => square.vertices = null, () => square.tangents = null }) {
            try {
                clear();
            } catch (System.NullReferenceException) {
                Write("refused, " + square.normals.Length + " normals");
            }
        }

        transform.localScale = new Vector3(2, 1, 1);
        Write(renderer.bounds + " " + renderer.sharedMaterials.Length);
        renderer.material.color = Color.red;
        Write(renderer.sharedMaterial.name + " " + paint.color);
    }

    private void Update()
    {
        MaterialPropertyBlock green = new MaterialPropertyBlock();
        green.AddColor("_Color", Color.green);
        Graphics.DrawMesh(square, new Vector3(-2, 0, 10), Quaternion.identity, paint, 0, null, 0, green);
        // Mirrored, it still shows its front.
        Matrix4x4 mirror = Matrix4x4.TRS(new Vector3(2, 0, 10), Quaternion.identity, new Vector3(-1, 1, 1));
        MaterialPropertyBlock white = new MaterialPropertyBlock();
        white.AddColor("_Color", Color.white);
        Graphics.DrawMesh(square, mirror, paint, 0, null, 0, white);
    }
}
