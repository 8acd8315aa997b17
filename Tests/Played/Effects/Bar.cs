using OrvelEngine;

// A square bar on two bones, bent in its middle. Its mesh is gone in the end.
public class Bar : MonoBehaviour
{
    private const int Rings = 9;
    private static readonly Vector3[] Corners = {
        new Vector3(0.5f, 0, 0.5f), new Vector3(-0.5f, 0, 0.5f), new Vector3(-0.5f, 0, -0.5f), new Vector3(0.5f, 0, -0.5f)
    };

    private void Start()
    {
        SkinnedMeshRenderer skin = GetComponent(typeof(SkinnedMeshRenderer)) as SkinnedMeshRenderer;
        Transform root = MakeBone("Root", Vector3.zero);
        Transform top = MakeBone("Top", new Vector3(0, 2, 0));
        skin.sharedMesh = MakeMesh(root, top);
        skin.bones = new Transform[] { root, top };
        top.localRotation = Quaternion.Euler(0, 0, -60);
        Debug.Log("# Skin: " + skin.bones[1].name + " " + skin.quality);
    }

    private void Update()
    {
        if (Time.frameCount != 100) return;
        // The mesh renderer beside it has left its material and gone.
        Debug.Log("# Skin: " + renderer.sharedMaterial.name + " " + GetComponents(typeof(Renderer)).Length + " " +
                  (renderer.bounds.size.x > 2));
        Object.DestroyImmediate((renderer as SkinnedMeshRenderer).sharedMesh);
        (renderer as SkinnedMeshRenderer).bones = null;
        Debug.Log("# Skin: bones: " + (renderer as SkinnedMeshRenderer).bones.Length);
    }

    private Transform MakeBone(string name, Vector3 position)
    {
        Transform bone = new GameObject(name).transform;
        bone.parent = transform;
        bone.localPosition = position;
        bone.localRotation = Quaternion.identity;
        bone.localScale = Vector3.one;
        return bone;
    }

    private Mesh MakeMesh(Transform root, Transform top)
    {
        Vector3[] vertices = new Vector3[Rings * 4];
        BoneWeight[] weights = new BoneWeight[vertices.Length];
        int[] triangles = new int[(Rings - 1) * 4 * 6];
        int next = 0;
        for (int ring = 0; ring < Rings; ring++)
        {
            for (int corner = 0; corner < 4; corner++)
            {
                int vertex = ring * 4 + corner;
                vertices[vertex] = Corners[corner] + new Vector3(0, ring * 0.5f, 0);
                weights[vertex].boneIndex1 = 1;
                weights[vertex].weight1 = Mathf.Clamp((ring - 2) / 4.0f, 0, 1);
                weights[vertex].weight0 = 1 - weights[vertex].weight1;
                if (ring == 0) continue;
                int right = ring * 4 + (corner + 1) % 4;
                foreach (int index in new int[] { vertex - 4, right - 4, vertex, vertex, right - 4, right })
                    triangles[next++] = index;
            }
        }
        Mesh mesh = new Mesh();
        mesh.vertices = vertices;
        mesh.triangles = triangles;
        mesh.RecalculateNormals();
        mesh.boneWeights = weights;
        mesh.bindposes = new Matrix4x4[] {
            root.worldToLocalMatrix * transform.localToWorldMatrix,
            top.worldToLocalMatrix * transform.localToWorldMatrix
        };
        return mesh;
    }
}
