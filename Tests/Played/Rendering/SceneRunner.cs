using System;
using System.Collections;
using System.Collections.Generic;
using System.Reflection;
using OrvelEngine;

// Runs each public coroutine of the derived class in an empty scene, and logs "# Name: what it noted".
// The view is orthographic and black, and spans 6 x 4 units around the origin.
public abstract class SceneRunner : MonoBehaviour
{
    protected static readonly WaitForEndOfFrame Frame = new WaitForEndOfFrame();
    protected Camera view;

    private readonly List<GameObject> created = new List<GameObject>();
    private readonly List<string> notes = new List<string>();

    private IEnumerator Start()
    {
        const BindingFlags Declared = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;
        foreach (MethodInfo scene in GetType().GetMethods(Declared)) {
            view = CreateCamera(CameraClearFlags.SolidColor);
            yield return StartCoroutine((IEnumerator)scene.Invoke(this, null));
            Debug.Log("# " + scene.Name + ": " + string.Join(" ", notes.ToArray()));
            created.ForEach(DestroyImmediate);
            created.Clear();
            notes.Clear();
        }
    }

    protected void Note(params object[] values)
    {
        foreach (object value in values) notes.Add(value is Color ? NameOf((Color)value) : value.ToString());
    }

    // Notes the colours on the screen at pairs of world coordinates.
    protected void NotePixels(params float[] points)
    {
        for (int i = 0; i < points.Length; i += 2)
            Note(ReadPixel((points[i] + 3) / 6 * Screen.width, (points[i + 1] + 2) / 4 * Screen.height));
    }

    protected static Color ReadPixel(float x, float y)
    {
        var pixel = new Texture2D(1, 1, TextureFormat.ARGB32, false);
        pixel.ReadPixels(new Rect(x, y, 1, 1), 0, 0, false);
        return pixel.GetPixel(0, 0);
    }

    private static string NameOf(Color color)
    {
        string[] names = { "black", "red", "green", "yellow", "blue", "magenta", "cyan", "white" };
        return names[(color.r > 0.5f ? 1 : 0) + (color.g > 0.5f ? 2 : 0) + (color.b > 0.5f ? 4 : 0)];
    }

    protected GameObject Create(float x, float y, float z)
    {
        var made = new GameObject();
        made.transform.position = new Vector3(x, y, z);
        created.Add(made);
        return made;
    }

    protected static T Add<T>(GameObject owner) where T : Component { return (T)owner.AddComponent(typeof(T)); }

    protected Camera CreateCamera(CameraClearFlags clearFlags)
    {
        var made = Add<Camera>(Create(0, 0, -10));
        made.orthographic = true;
        made.orthographicSize = 2;
        made.clearFlags = clearFlags;
        made.backgroundColor = Color.black;
        return made;
    }

    // Unit squares that face the camera, two units apart along x; each is a sub-mesh.
    protected static Mesh CreateSquares(int count)
    {
        Vector2[] corners = { new Vector2(0, 0), new Vector2(0, 1), new Vector2(1, 1), new Vector2(1, 0) };
        var vertices = new Vector3[4 * count];
        var uv = new Vector2[4 * count];
        for (int i = 0; i < uv.Length; ++i) {
            uv[i] = corners[i % 4];
            vertices[i] = new Vector3(uv[i].x - 0.5f + i / 4 * 2, uv[i].y - 0.5f, 0);
        }
        var mesh = new Mesh { vertices = vertices, uv = uv, uv2 = uv, subMeshCount = count };
        for (int i = 0; i < count; ++i)
            mesh.SetTriangles(Array.ConvertAll(new[] { 0, 1, 2, 0, 2, 3 }, corner => corner + 4 * i), i);
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    protected Renderer Show(Material material, float x, float y, Mesh mesh = null)
    {
        GameObject owner = Create(x, y, 0);
        Add<MeshFilter>(owner).sharedMesh = mesh ?? CreateSquares(1);
        owner.AddComponent("MeshRenderer");
        owner.renderer.sharedMaterial = material;
        return owner.renderer;
    }

    // The shader text has apostrophes for its quotation marks.
    protected static Material Compile(string body)
    {
        return new Material(("Shader 'Test' { " + body + " }").Replace('\'', '"'));
    }

    protected static Material Flat(Color color, string state = "")
    {
        Material material = Compile(
            "Properties { _Color ('', Color) = (1,1,1) } SubShader { " + state + " Pass { Color [_Color] } }");
        material.color = color;
        return material;
    }

    // One row of pixels.
    protected static Texture2D Stripes(params Color[] colors)
    {
        var texture = new Texture2D(colors.Length, 1, TextureFormat.ARGB32, false);
        texture.filterMode = FilterMode.Point;
        texture.SetPixels(colors);
        texture.Apply();
        return texture;
    }
}
