using OrvelEngine;

// On a camera at z = -10: its conversions, material properties, and immediate drawing read back from the screen.
public class DrawingChecks : Checks
{
    private const string Source = @"Shader ""Plain"" {
        Properties { _Color (""Color"", Color) = (1, 1, 1, 1) _MainTex (""Texture"", 2D) = ""white"" {} }
        SubShader { Pass { ZTest Always Cull Off SetTexture [_MainTex] { constantColor [_Color] combine texture * constant } } } }";

    private bool hasDrawn;

    private void Start()
    {
        CheckCamera();
        CheckMaterials();
    }

    private void CheckCamera()
    {
        Camera view = new GameObject("Copy", typeof(Camera)).camera;
        camera.fieldOfView = 90;
        view.CopyFrom(camera);
        view.transform.position = transform.position;
        view.pixelRect = new Rect(0, 160, 320, 320);
        Vector3 corner = new Vector3(10, 10, 0);
        Expect("ViewportToWorldPoint", view.ViewportToWorldPoint(new Vector3(1, 1, 10)), corner);
        Expect("ScreenToWorldPoint", view.ScreenToWorldPoint(new Vector3(320, 480, 10)), corner);
        Expect("ScreenToViewportPoint", view.ScreenToViewportPoint(new Vector3(80, 320, 3)), new Vector3(0.25f, 0.5f, 3));
        Expect("ViewportToScreenPoint", view.ViewportToScreenPoint(new Vector3(0.25f, 0.5f, 3)), new Vector3(80, 320, 3));
        Expect("ViewportPointToRay", view.ViewportPointToRay(new Vector3(1, 1, 0)).direction, Vector3.one / Mathf.Sqrt(3));
        Expect("cameraToWorldMatrix", view.cameraToWorldMatrix.TransformPoint(new Vector3(10, 10, -10)), corner);
        view.worldToCameraMatrix = Matrix4x4.identity;
        Expect("a script's view matrix", view.worldToCameraMatrix.TransformPoint(corner), corner);
        view.ResetWorldToCameraMatrix();
        Expect("the transform's view matrix", view.worldToCameraMatrix.TransformPoint(corner), new Vector3(10, 10, -10));
        view.aspect = 3;
        view.ResetAspect();
        Expect("aspect", view.aspect, view.pixelWidth / view.pixelHeight);
        DestroyImmediate(view.gameObject);
    }

    private static void CheckMaterials()
    {
        Material first = new Material(Source), second = new Material(first);
        first.SetVector("_Color", new Vector4(1, 2, 3, 4));
        first.mainTextureScale = new Vector2(2, 3);
        first.SetTextureOffset("_MainTex", new Vector2(4, 5));
        Expect("an earlier copy", second.color, Color.white);
        second.CopyPropertiesFromMaterial(first);
        Expect("the copied colour", second.color, new Color(1, 2, 3, 4));
        Expect("GetTextureScale", first.GetTextureScale("_MainTex"), new Vector2(2, 3));
        Expect("mainTextureOffset", first.mainTextureOffset, new Vector2(4, 5));
        Matrix4x4 stretch = Matrix4x4.Scaling(new Vector3(1, 2, 3));
        first.SetMatrix("_Stretch", stretch);
        Expect("GetMatrix", first.GetMatrix("_Stretch"), stretch);
        first.shader.SetStaticFloat("_Level", 3);
        Expect("a shader's static float in its material", second.GetFloat("_Level"), 3f);
    }

    private static Color ReadScreen(int x, int y)
    {
        Texture2D pixel = new Texture2D(1, 1, TextureFormat.RGB24, false);
        pixel.ReadPixels(new Rect(x, y, 1, 1), 0, 0);
        return pixel.GetPixel(0, 0);
    }

    private void OnPostRender()
    {
        if (hasDrawn) return;
        hasDrawn = true;
        // This level forces anisotropic filtering, which must not blur a point-sampled texture.
        QualitySettings.currentLevel = QualityLevel.Beautiful;
        Texture2D halves = new Texture2D(2, 1, TextureFormat.RGB24, false) { filterMode = FilterMode.Point };
        halves.SetPixels(new[] { Color.red, Color.green });
        halves.Apply();
        Expect("GetPixelBilinear", halves.GetPixelBilinear(0.5f, 0).g, 0.5f);
        Material material = new Material(Source);
        material.CopyPropertiesFromMaterial(new Material(Source) { mainTexture = halves });
        Mesh square = new Mesh {
            vertices = new[] { Vector3.zero, Vector3.axisY, new Vector3(1, 1, 0), Vector3.axisX },
            uv = new[] { new Vector2(0, 0), new Vector2(0, 1), new Vector2(1, 1), new Vector2(1, 0) },
            triangles = new[] { 0, 1, 2, 0, 2, 3 } };

        Matrix4x4 before = GL.modelview;
        GL.Clear(true, true, Color.blue);
        GL.PushMatrix();
        GL.LoadOrtho();
        GL.MultMatrix(Matrix4x4.TRS(new Vector3(0.5f, 0.5f, 0), Quaternion.identity, Vector3.one / 2));
        Expect("modelview", GL.modelview.TransformPoint(Vector3.axisX), new Vector3(1, 0.5f, 0));
        // With this projection the square fills the upper right quarter of the screen.
        GL.LoadProjectionMatrix(Matrix4x4.Ortho(-1, 1, -1, 1, 1, 20));
        material.SetPass(0);
        Graphics.DrawMeshImmediate(square, Matrix4x4.identity);
        GL.PopMatrix();

        Expect("the square's left half", ReadScreen(200, 360), Color.red);
        Expect("the square's right half", ReadScreen(280, 360), Color.green);
        Expect("the cleared screen", ReadScreen(80, 120), Color.blue);
        Expect("the matrix after PopMatrix", GL.modelview, before);
        camera.backgroundColor = Color.red;
        camera.DoClear();
        Expect("the screen after DoClear", ReadScreen(80, 120), Color.red);
        Finish();
    }
}
