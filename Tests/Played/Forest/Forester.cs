using System;
using System.Collections;
using OrvelEngine;

// Changes a terrain step by step and logs what the screen shows. Ground is green, trees are red, the sky is black.
public class Forester : MonoBehaviour
{
    private Terrain terrain;
    private TerrainData data;
    private Color[] screen;

    private IEnumerator Start()
    {
        terrain = (Terrain)new GameObject("Ground").AddComponent(typeof(Terrain));
        terrain.terrainData = data = MakeData(Color.green);
        yield return StartCoroutine(ScaleTrees());
        yield return StartCoroutine(AddAndRemoveTrees());
        yield return StartCoroutine(PaintTheFifthLayer());
        yield return StartCoroutine(UseOddSettings());
        yield return StartCoroutine(JoinANeighbor());
        yield return StartCoroutine(ReplaceTheData());
        Application.Quit();
    }

    private IEnumerator ScaleTrees()
    {
        data.treeInstances = new[] { MakeTree(0.5f, 1, 1) };
        yield return Capture();
        float area = CountTreePixels();
        foreach (Vector2 scale in new[] { new Vector2(2, 1), new Vector2(2, 3) }) {
            data.treeInstances = new[] { MakeTree(0.5f, scale.x, scale.y) };
            yield return Capture();
            Debug.Log("# Scale: " + scale + " covers " + Math.Round(CountTreePixels() / area) + " times the area");
        }
        data.treeInstances = new[] { MakeTree(0.7f, 6, 1) };
        yield return Capture();
        Debug.Log("# Scale: reaches into the view: " + (CountTreePixels() > 0));

        data.treeInstances = new[] { MakeTree(0.5f, 1, 1) };
        yield return Capture();
        Color[] upright = screen;
        data.treePrototypes = new[] { new TreePrototype { prefab = data.treePrototypes[0].prefab, bendFactor = 20 } };
        yield return Capture();
        int moved = 0;
        for (int i = 0; i < screen.Length; ++i)
            moved += screen[i].r != upright[i].r ? 1 : 0;
        Debug.Log("# Scale: sways: " + (moved > 20));
        data.treePrototypes = new[] { new TreePrototype { prefab = data.treePrototypes[0].prefab } };
    }

    private IEnumerator AddAndRemoveTrees()
    {
        data.treeInstances = new[] { MakeTree(0.1f, 1, 1), MakeTree(0.9f, 1, 1) };
        terrain.AddTree(MakeTree(0.5f, 1, 1));
        yield return Capture();
        Debug.Log("# Trees: added: " + data.treeInstances.Length + " " + (CountTreePixels() > 0));
        data.treeInstances = new[] { MakeTree(0.1f, 1, 1), MakeTree(0.5f, 1, 1) };
        terrain.RemoveTrees(new Vector2(0.5f, 0.5f), 0.1f, -1);
        yield return Capture();
        Debug.Log("# Trees: removed: " + data.treeInstances.Length + " " + (CountTreePixels() > 0));
        terrain.enabled = false;
        terrain.AddTree(MakeTree(0.5f, 1, 1));
        terrain.RemoveTrees(new Vector2(0.1f, 0.5f), 0.1f, -1);
        terrain.enabled = true;
        yield return Capture();
        Debug.Log("# Trees: while disabled: " + data.treeInstances.Length + " " + (CountTreePixels() > 0));
        data.treeInstances = new[] { MakeTree(0.1f, 1, 1) };
        terrain.RemoveTrees(new Vector2(0.5f, 0.5f), 0.1f, -1);
        yield return Capture();
        Debug.Log("# Trees: none left to remove: " + data.treeInstances.Length + " " + (CountTreePixels() > 0));
        terrain.renderParts = TerrainRenderFlags.Heightmap;
        data.treeInstances = new[] { MakeTree(0.5f, 1, 1) };
        yield return Capture();
        terrain.renderParts = TerrainRenderFlags.All;
        yield return Capture();
        Debug.Log("# Trees: planted while hidden: " + data.treeInstances.Length + " " + (CountTreePixels() > 0));
        data.treeInstances = new TreeInstance[0];
    }

    private IEnumerator PaintTheFifthLayer()
    {
        SplatPrototype green = data.splatPrototypes[0];
        data.splatPrototypes = new[] { green, green, green, green, MakeLayer(Color.blue) };
        yield return Capture();
        var shares = new float[3, 3, 5];
        for (int i = 0; i < 9; ++i)
            shares[i / 3, i % 3, 4] = 1;
        data.SetAlphamaps(31, 20, shares);
        foreach (float baseMapDistance in new[] { 0, 1000 }) {
            terrain.baseMapDistance = baseMapDistance;
            yield return Capture();
            Debug.Log("# Paint: " + GroundAt(51, 33.5f) + " beside " + GroundAt(44, 33.5f));
        }
    }

    private IEnumerator UseOddSettings()
    {
        data.heightmapResolution = 129;
        yield return Capture();
        terrain.maxFullDetailTrees = -1;
        terrain.lighting = (TerrainLighting)3;
        data.splatPrototypes = Array.ConvertAll(new int[129], i => MakeLayer(Color.green));
        data.heightmapResolution = 33;
        data.SetHeightsDelayLOD(0, 0, new float[33, 33]);
        yield return Capture();
        Debug.Log("# Settings: " + GroundAt(50, 50));
        data.splatPrototypes = new[] { MakeLayer(Color.green) };
    }

    // The neighbour lies behind the terrain. A second camera in the top left corner looks down on it.
    private IEnumerator JoinANeighbor()
    {
        GameObject holder = Terrain.CreateGameObjectForData(MakeData(Color.blue));
        holder.transform.position = new Vector3(0, 0, 100);
        var neighbor = (Terrain)holder.GetComponent(typeof(Terrain));
        terrain.SetNeighbors(null, neighbor, null, null);
        neighbor.SetNeighbors(null, null, null, terrain);
        var overhead = (Camera)new GameObject("Overhead").AddComponent(typeof(Camera));
        overhead.transform.position = new Vector3(50, 20, 150);
        overhead.transform.eulerDegrees = new Vector3(90, 0, 0);
        overhead.rect = new Rect(0, 0.75f, 0.25f, 0.25f);
        overhead.depth = 1;
        overhead.backgroundColor = Color.black;
        foreach (bool isEnabled in new[] { true, false, true }) {
            neighbor.enabled = isEnabled;
            yield return Capture();
            Debug.Log("# Neighbor: " + GroundAt(50, 50) + " " + GroundAt(50, 140) + " " + ColorAt(40, 420));
        }
        DestroyImmediate(holder);
    }

    private IEnumerator ReplaceTheData()
    {
        TerrainData replacement = MakeData(Color.blue);
        replacement.SetHeightsDelayLOD(0, 0, new float[33, 33]);
        terrain.terrainData = replacement;
        yield return Capture();
        Debug.Log("# Data: replaced: " + GroundAt(50, 50) + ", patches without a level of detail: " +
                  replacement.ComputeDelayedLod().Length);
        terrain.terrainData.SetHeights(0, 0, new float[1, 1]);
        DestroyImmediate(terrain.terrainData);
        yield return Capture();
        Debug.Log("# Data: destroyed: " + GroundAt(50, 50));
        terrain.terrainData = data;
        yield return Capture();
        Debug.Log("# Data: restored: " + GroundAt(50, 50));
    }

    private static TerrainData MakeData(Color ground)
    {
        var data = new TerrainData { baseMapResolution = 128 };
        data.Init(33, 0, 64);
        data.size = new Vector3(100, 20, 100);
        data.splatPrototypes = new[] { MakeLayer(ground) };
        data.treePrototypes = new[] { new TreePrototype { prefab = MakeTreePrefab() } };
        return data;
    }

    private static SplatPrototype MakeLayer(Color color)
    {
        var texture = new Texture2D(1, 1);
        texture.SetPixel(0, 0, color);
        texture.Apply();
        return new SplatPrototype { texture = texture };
    }

    private static GameObject MakeTreePrefab()
    {
        GameObject prefab = GameObject.CreatePrimitive(PrimitiveType.Cube);
        ((MeshFilter)prefab.GetComponent(typeof(MeshFilter))).sharedMesh = new Mesh {
            vertices = new[] { new Vector3(-2, 0, 0), new Vector3(0, 6, 0), new Vector3(2, 0, 0) },
            triangles = new[] { 0, 1, 2 }
        };
        prefab.renderer.sharedMaterial = new Material(Shader.Find("Terrain/Trees/SH-Tree Bark")) { color = Color.red };
        prefab.active = false;
        return prefab;
    }

    private static TreeInstance MakeTree(float x, float width, float height) => new TreeInstance {
        position = new Vector3(x, 0, 0.5f), widthScale = width, heightScale = height, color = Color.white
    };

    private Coroutine Capture() => StartCoroutine(ReadNextFrame());

    private IEnumerator ReadNextFrame()
    {
        yield return null;
        yield return new WaitForEndOfFrame();
        var texture = new Texture2D(Screen.width, Screen.height, TextureFormat.RGB24, false);
        texture.ReadPixels(new Rect(0, 0, Screen.width, Screen.height), 0, 0);
        screen = texture.GetPixels();
        DestroyImmediate(texture);
    }

    private int CountTreePixels() => Array.FindAll(screen, color => color.r > 0.5f).Length;

    private string GroundAt(float x, float z)
    {
        Vector3 point = camera.WorldToScreenPoint(new Vector3(x, 0, z));
        return ColorAt((int)point.x, (int)point.y);
    }

    private string ColorAt(int x, int y)
    {
        Color color = screen[y * Screen.width + x];
        return color.b > 0.5f ? "blue" : color.g > 0.5f ? "green" : "sky";
    }
}
