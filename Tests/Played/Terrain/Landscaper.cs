using System;
using OrvelEngine;

// Makes a hilly terrain of grass and rock, shows it, and tries what cannot be.
public class Landscaper : MonoBehaviour
{
    private const int Samples = 129;
    private const int Texels = 64;

    private TerrainData data;
    private Terrain terrain;
    private int frame;

    private void Start()
    {
        data = new TerrainData();
        data.Init(Samples, 32, Texels);
        data.size = new Vector3(100, 20, 100);
        data.SetHeights(0, 0, MakeHills());
        data.splatPrototypes = new[] {
            MakeLayer(new Color(0.2f, 0.7f, 0.1f), new Color(0.15f, 0.5f, 0.1f)),
            MakeLayer(new Color(0.8f, 0.5f, 0.3f), new Color(0.6f, 0.4f, 0.2f))
        };
        data.SetAlphamaps(0, 0, CoverSummits());
        data.lightmap = MakeLightmap();

        terrain = (Terrain)Terrain.CreateGameObjectForData(data).GetComponent(typeof(Terrain));

        Describe();
        Misuse();
    }

    private void Update()
    {
        switch (++frame) {
            case 10:
                terrain.baseMapDistance = 0;
                break;
            case 20:
                terrain.lighting = TerrainLighting.Lightmap;
                break;
            case 30:
                terrain.baseMapDistance = 1000;
                break;
            case 40:
                terrain.lighting = TerrainLighting.VertexLit;
                break;
            case 42:
                data.SetHeightsDelayLOD(50, 20, MakePlateau());
                break;
            case 48:
                LookFromAfarWithoutPerspective();
                break;
        }
    }

    // At a red stone where a coarse ground would lie half a metre too high.
    private void LookFromAfarWithoutPerspective()
    {
        Transform stone = GameObject.CreatePrimitive(PrimitiveType.Cube).transform;
        stone.localScale = Vector3.one * 0.5f;
        stone.position = new Vector3(9.4f, terrain.HeightAt(new Vector3(9.4f, 0, 50)), 50);
        stone.renderer.material = new Material("Shader \"Red\" { SubShader { Pass { Color (1, 0, 0, 1) } } }");
        camera.orthographic = true;
        camera.orthographicSize = 4;
        camera.farClipPlane = 1000;
        transform.position = stone.position + new Vector3(0, 500, -500);
        transform.LookAt(stone);
    }

    private static float[,] MakePlateau()
    {
        var heights = new float[20, 30];
        for (int y = 0; y < 20; ++y)
            for (int x = 0; x < 30; ++x)
                heights[y, x] = 0.3f;
        return heights;
    }

    // Two hills on level ground.
    private static float[,] MakeHills()
    {
        var heights = new float[Samples, Samples];
        for (int y = 0; y < Samples; ++y)
            for (int x = 0; x < Samples; ++x)
                heights[y, x] = Mathf.Max(Hill(x - 32, y - 64, 28), 0.6f * Hill(x - 92, y - 50, 24));
        return heights;
    }

    private static float Hill(float x, float y, float radius)
    {
        float distance = Mathf.Min(Mathf.Sqrt(x * x + y * y) / radius, 1);
        return 0.5f + 0.5f * Mathf.Cos(distance * (float)Math.PI);
    }

    private static SplatPrototype MakeLayer(Color light, Color dark)
    {
        var texture = new Texture2D(16, 16);
        for (int y = 0; y < 16; ++y)
            for (int x = 0; x < 16; ++x)
                texture.SetPixel(x, y, x < 8 == y < 8 ? light : dark);
        texture.Apply();
        return new SplatPrototype { texture = texture, tileSize = new Vector2(10, 10) };
    }

    // Dark towards the right.
    private static Texture2D MakeLightmap()
    {
        var texture = new Texture2D(64, 64);
        for (int y = 0; y < 64; ++y)
            for (int x = 0; x < 64; ++x)
                texture.SetPixel(x, y, Color.white * (1 - x / 63f));
        texture.Apply();
        return texture;
    }

    private float[,,] CoverSummits()
    {
        var shares = new float[Texels, Texels, 2];
        for (int y = 0; y < Texels; ++y)
            for (int x = 0; x < Texels; ++x) {
                float height = data.GetInterpolatedHeight(x / (Texels - 1f), y / (Texels - 1f));
                shares[y, x, 1] = Mathf.Clamp((height - 6) / 4, 0, 1);
                shares[y, x, 0] = 1 - shares[y, x, 1];
            }
        return shares;
    }

    private void Describe()
    {
        Debug.Log("# " + data.heightmapWidth + " " + data.mipLevels + " " + data.GetTotalPatchCount());
        Debug.Log("# " + data.GetHeight(32, 64) + " " + data.GetHeights(32, 64, 1, 1)[0, 0]);
        Debug.Log("# " + terrain.HeightAt(new Vector3(25, 0, 50)) + " " + data.GetSteepness(0.25f, 0.5f));
        Debug.Log("# " + data.alphamapLayers + " " + data.alphamapTextureCount + " " +
                  data.GetAlphamaps(16, 32, 1, 1)[0, 0, 1]);
        Debug.Log("# " + data.splatPrototypes[1].tileSize);
        RaycastHit hit;
        Physics.Raycast(new Vector3(25, 50, 75), -Vector3.axisY, out hit);
        Debug.Log("# " + hit.textureCoord);
    }

    private void Misuse()
    {
        Try(() => data.SetHeights(128, 0, new float[1, 2]));
        Try(() => data.SetHeightsDelayLOD(-1, 0, new float[1, 1]));
        Try(() => data.GetHeights(0, 0, 2, int.MaxValue));
        Try(() => data.SetAlphamaps(0, 0, new float[1, 1, 3]));
        Try(() => data.SetAlphamaps(64, 0, new float[1, 1, 2]));
        Try(() => data.GetAlphamapTexture(1));
        Try(() => data.GetBounds(0, 0, 9));
        Try(() => data.size = Vector3.zero);
    }

    private static void Try(Action action)
    {
        try {
            action();
            Debug.Log("# nothing happened");
        } catch (Exception e) {
            Debug.Log("# " + e.Message);
        }
    }
}
