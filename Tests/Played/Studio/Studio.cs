using OrvelEngine;

// Builds a scene from nothing, in front of a camera that it adds to its own game object.
public class Studio : MonoBehaviour
{
    private const int Backstage = 8;

    private readonly Material plain = new Material(
        "Shader \"Plain\" { Properties { _Color (\"Color\", Color) = (1, 1, 1, 1) }" +
        "SubShader { Pass { Color [_Color] } } }");
    private Mesh square;
    private Camera backstageCamera;
    private Texture2D photograph;

    private void Start()
    {
        Camera eye = AddCamera(gameObject, Color.black);
        eye.cullingMask = ~(1 << Backstage);

        square = new Mesh();
        square.vertices = new Vector3[] {
            new Vector3(-1, -1, 0), new Vector3(-1, 1, 0), new Vector3(1, 1, 0), new Vector3(1, -1, 0)
        };
        square.uv = new Vector2[] { new Vector2(0, 0), new Vector2(0, 1), new Vector2(1, 1), new Vector2(1, 0) };
        square.colors = new Color[] { Yellow, Yellow, Yellow, Yellow };
        square.triangles = new int[] { 0, 1, 2, 0, 2, 3 };
        square.RecalculateNormals();

        HangPainting();
        LightStatue();
        ShowBackstage();

        Camera corner = AddCamera(new GameObject("Corner"), Color.blue);
        corner.rect = new Rect(0.5f, 0, 0.5f, 0.25f);
        corner.depth = 1;
        corner.cullingMask = 0;
        photograph = new Texture2D(2, 1, TextureFormat.RGB24, false);
    }

    private static Color Yellow { get { return new Color(1, 1, 0, 1); } }

    private static Camera AddCamera(GameObject owner, Color background)
    {
        Camera camera = owner.AddComponent(typeof(Camera)) as Camera;
        camera.orthographic = true;
        camera.orthographicSize = 1;
        camera.clearFlags = CameraClearFlags.SolidColor;
        camera.backgroundColor = background;
        return camera;
    }

    private GameObject Place(string name, Material material, float x, float y)
    {
        GameObject thing = new GameObject(name, typeof(MeshFilter));
        thing.AddComponent("MeshRenderer");
        (thing.GetComponent(typeof(MeshFilter)) as MeshFilter).mesh = square;
        thing.renderer.material = material;
        thing.transform.position = new Vector3(x, y, 5);
        thing.transform.localScale = Vector3.one * 0.25f;
        return thing;
    }

    // The colours of the mesh dye the picture.
    private void HangPainting()
    {
        Texture2D picture = new Texture2D(2, 2, TextureFormat.ARGB32, false);
        picture.filterMode = FilterMode.Point;
        picture.SetPixels(new Color[] { Color.red, Color.green, Color.blue, Color.white });
        picture.Apply();
        Material canvas = new Material(
            "Shader \"Canvas\" { Properties { _MainTex (\"Picture\", 2D) = \"white\" {} } SubShader { Pass {" +
            "BindChannels { Bind \"Vertex\", vertex Bind \"Color\", color Bind \"TexCoord\", texcoord }" +
            "SetTexture [_MainTex] { combine texture * primary } } } }");
        canvas.mainTexture = picture;
        Place("Painting", canvas, -0.35f, 0.65f);
    }

    private void LightStatue()
    {
        RenderSettings.ambientLight = Color.black;
        Light lamp = new GameObject("Lamp").AddComponent(typeof(Light)) as Light;
        lamp.type = LightType.Directional;
        lamp.color = Color.green;
        Place("Statue", new Material(
            "Shader \"Statue\" { SubShader { Pass { Lighting On Material { Diffuse (1, 1, 1, 1) } } } }"),
            0.35f, 0.65f);
    }

    // A camera elsewhere, whose picture a cube shows.
    private void ShowBackstage()
    {
        backstageCamera = AddCamera(new GameObject("Backstage camera"), Color.magenta);
        backstageCamera.cullingMask = 1 << Backstage;
        backstageCamera.targetTexture = new RenderTexture(64, 64, 16);
        Material cyan = new Material(plain);
        cyan.color = Color.cyan;
        Place("Actor", cyan, -0.5f, -0.5f).layer = Backstage;

        GameObject monitor = GameObject.CreatePrimitive(PrimitiveType.Cube);
        monitor.transform.position = new Vector3(-0.35f, 0, 5);
        monitor.transform.localScale = Vector3.one * 0.5f;
        monitor.renderer.material = new Material(
            "Shader \"Monitor\" { Properties { _MainTex (\"Picture\", 2D) = \"white\" {} }" +
            "SubShader { Pass { SetTexture [_MainTex] { combine texture } } } }");
        monitor.renderer.material.mainTexture = backstageCamera.targetTexture;
    }

    private void Update() { backstageCamera.Render(); }

    // Over the finished picture: a stamp of 20 by 20 pixels in its corner, and a photograph of that.
    private void OnPostRender()
    {
        GL.PushMatrix();
        GL.LoadPixelMatrix();
        plain.SetPass(0);
        Matrix4x4 stamp = Matrix4x4.TRS(new Vector3(10, 10, 0), Quaternion.identity, Vector3.one * 10);
        Graphics.DrawMeshNow(square, stamp);
        GL.PopMatrix();

        if (Time.frameCount != 3) return;
        photograph.ReadPixels(new Rect(19, 10, 2, 1), 0, 0);
        Debug.Log("# photograph " + photograph.GetPixel(0, 0) + " " + photograph.GetPixel(1, 0));
    }
}
