using System;
using OrvelEngine;

// Plants a garden on a hill: grass, flowers, stones and trees. Tells where a ball comes to rest on it, and
// tries what cannot be.
public class Gardener : MonoBehaviour
{
    private const int Samples = 33;
    private const int Beds = 64;

    private readonly TerrainData data = new TerrainData();
    private GameObject ball;

    private void Start()
    {
        data.Init(Samples, Beds, 16);
        data.size = new Vector3(50, 10, 50);
        data.SetHeights(0, 0, MakeHill());
        data.splatPrototypes = new[] { new SplatPrototype { texture = Paint((x, y) => new Color(0.35f, 0.3f, 0.15f)) } };

        Texture2D tuft = Paint((x, y) => new Color(1, 1, 1, (x + y / 8) % 8 < 4 - y / 8 ? 1 : 0));
        Texture2D flower = Paint((x, y) => (x - 16) * (x - 16) + (y - 24) * (y - 24) < 50 ? Color.white
                                           : new Color(0.2f, 0.4f, 0.1f, Math.Abs(x - 16) < 2 && y < 24 ? 1 : 0));
        data.detailPrototypes = new[] {
            new DetailPrototype { texturePrototype = tuft },
            new DetailPrototype {
                texturePrototype = flower, renderMode = DetailRenderMode.Grass, colorA = Color.red,
                colorB = Color.yellow, widthMin = 0.5f, widthMax = 0.7f
            },
            new DetailPrototype {
                objectPrototype = MakeStone(), flagA = true, renderMode = DetailRenderMode.VertexLit,
                colorA = Color.white, colorB = Color.gray, widthMin = 0.6f, heightMin = 0.4f, heightMax = 0.6f
            }
        };
        // Grass on the left, flowers on the right, some stones along the middle.
        data.SetDetailLayer(0, 0, 0, Fill(30, Beds, 1));
        data.SetDetailLayer(36, 0, 1, Fill(28, Beds, 1));
        for (int y = 16; y < Beds; y += 6)
            data.SetDetailLayer(32, y, 2, Fill(1, 1, 1));

        data.treePrototypes = new[] { new TreePrototype { prefab = MakeTree(Color.red) },
                                      new TreePrototype { prefab = MakeTree(new Color(0.1f, 0.5f, 0.1f)) } };
        data.treeInstances = new[] { MakeTree(0, 0.3f, 0.5f), MakeTree(1, 0.65f, 0.5f), MakeTree(1, 0.35f, 0.7f) };
        data.RemoveTreePrototype(0);

        Terrain.CreateGameObjectForData(data);
        ball = GameObject.CreatePrimitive(PrimitiveType.Sphere);
        ball.transform.position = new Vector3(25, 8, 25);
        ball.AddComponent(typeof(Rigidbody));

        Describe();
        Misuse();
    }

    private void Update()
    {
        if (Time.frameCount == 60 || Time.frameCount == 69)
            Debug.Log("# the ball is at " + ball.transform.position.y.ToString("0.0"));
        if (Time.frameCount == 64)
            MowTheGrass();
        if (Time.frameCount == 66)
            RaiseTheGround();
    }

    // All but every 16th row.
    private void MowTheGrass()
    {
        for (int y = 0; y < Beds; y += 16)
            data.SetDetailLayer(0, y + 1, 0, Fill(30, 15, 0));
    }

    // By 2 units, which is more than the ball's height.
    private void RaiseTheGround()
    {
        float[,] heights = data.GetHeights(0, 0, Samples, Samples);
        for (int i = 0; i < heights.Length; ++i)
            heights[i / Samples, i % Samples] += 0.2f;
        data.SetHeights(0, 0, heights);
    }

    // With a flat top in the middle.
    private static float[,] MakeHill()
    {
        var heights = new float[Samples, Samples];
        for (int y = 0; y < Samples; ++y)
            for (int x = 0; x < Samples; ++x) {
                float distance = Mathf.Sqrt((x - 16) * (x - 16) + (y - 16) * (y - 16));
                heights[y, x] = Mathf.Clamp((16 - distance) / 40, 0, 0.3f);
            }
        return heights;
    }

    private static Texture2D Paint(Func<int, int, Color> getColor)
    {
        var texture = new Texture2D(32, 32);
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x)
                texture.SetPixel(x, y, getColor(x, y));
        texture.Apply();
        return texture;
    }

    private static int[,] Fill(int width, int height, int plants)
    {
        var samples = new int[height, width];
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                samples[y, x] = plants;
        return samples;
    }

    private static GameObject MakeStone()
    {
        GameObject stone = GameObject.CreatePrimitive(PrimitiveType.Sphere);
        stone.active = false;
        return stone;
    }

    // A box on a thin trunk, each with its own material.
    private static GameObject MakeTree(Color leaves)
    {
        var vertices = new Vector3[16];
        for (int i = 0; i < 8; ++i) {
            var corner = new Vector3((i & 1) * 2 - 1, i >> 1 & 1, (i >> 2) * 2 - 1);
            vertices[i] = new Vector3(corner.x * 0.3f, corner.y * 3, corner.z * 0.3f);
            vertices[i + 8] = new Vector3(corner.x * 1.5f, 2 + corner.y * 3, corner.z * 1.5f);
        }
        int[] box = { 0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 4, 2, 4, 6, 2, 1, 3, 5, 5, 3, 7, 2, 6, 3, 3, 6, 7 };
        var mesh = new Mesh { vertices = vertices, uv = new Vector2[16], subMeshCount = 2 };
        mesh.SetTriangles(box, 0);
        mesh.SetTriangles(Array.ConvertAll(box, i => i + 8), 1);
        mesh.RecalculateNormals();

        var tree = new GameObject("Tree", typeof(MeshFilter));
        tree.AddComponent("MeshRenderer");
        ((MeshFilter)tree.GetComponent(typeof(MeshFilter))).sharedMesh = mesh;
        Shader bark = Shader.Find("Terrain/Trees/SH-Tree Bark"), crown = Shader.Find("Terrain/Trees/SH-Tree Leaves");
        tree.renderer.sharedMaterials = new[] {
            new Material(bark) { color = new Color(0.4f, 0.25f, 0.1f) }, new Material(crown) { color = leaves }
        };
        tree.active = false;
        return tree;
    }

    private static TreeInstance MakeTree(int prototype, float x, float z) => new TreeInstance {
        position = new Vector3(x, 0, z), widthScale = 1, heightScale = 1, color = Color.white,
        lightmapColor = Color.white, prototypeIndex = prototype
    };

    private void Describe()
    {
        Debug.Log("# " + data.detailWidth + " " + data.patchCount + " " + data.GetDetailLayer(28, 0, 4, 1, 0)[0, 1]);
        Debug.Log("# layers " + string.Join(", ", Array.ConvertAll(data.GetSupportedLayers(0, 0, 34, 20), i => i.ToString())));
        Debug.Log("# " + data.detailPrototypes[1].colorB + " " + data.detailPrototypes[2].flagA);
        Debug.Log("# trees " + string.Join(", ", Array.ConvertAll(data.treeInstances, tree => tree.prototypeIndex.ToString())) +
                  " of " + data.treePrototypes.Length);
    }

    private void Misuse()
    {
        Try(() => data.SetDetailLayer(63, 0, 0, new int[1, 2]));
        Try(() => data.SetDetailLayer(0, 0, 3, new int[1, 1]));
        Try(() => data.GetDetailLayer(0, 0, int.MaxValue, 2, 0));
        Try(() => data.GetSupportedLayers(-1, 0, 1, 1));
        Try(() => data.RemoveDetailPrototype(-1));
        Try(() => data.RemoveTreePrototype(1));
        Try(() => data.treeInstances = new[] { MakeTree(1, 0, 0) });
        Try(() => data.detailPrototypes = new DetailPrototype[1]);
        Try(() => data.detailPrototypes = Array.ConvertAll(new int[257], i => new DetailPrototype()));
    }

    private static void Try(Action action)
    {
        try {
            action();
            Debug.Log("# nothing happened");
        } catch (Exception e) {
            Debug.Log("# " + e.GetType().Name + ": " + e.Message);
        }
    }
}
