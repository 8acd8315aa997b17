using System;
using System.Collections;
using OrvelEngine;

public class RenderingScenes : SceneRunner
{
    private const string Textured = "Properties { _MainTex ('', 2D) = 'white' {} } " +
                                    "SubShader { Pass { ZTest Always SetTexture [_MainTex] } }";
    private const string Inverting = "SubShader { Tags { 'Queue' = 'Overlay' } GrabPass { } " +
                                     "Pass { SetTexture [_GrabTexture] { combine one - texture } } }";

    public Flare flare;

    private void Awake() { Debug.Log("# First screen: " + Screen.width + " " + Screen.height); }

    public IEnumerator PassWithoutVertexBinding()
    {
        Material material = Compile("SubShader { Pass { BindChannels { Bind 'Normal', normal } Color (1,0,0) } }");
        Show(material, -1, 0);
        Show(material, 1, 0);
        yield return Frame;
        NotePixels(-1, 0, 1, 0);
    }

    public IEnumerator StoredRenderer()
    {
        Renderer stored = GameObject.Find("Stored").renderer;
        stored.SetSubsetIndex(2, 4);
        stored.SetSubsetIndex(int.MaxValue - 1, 0);
        Note(stored.GetSubsetIndex(0), stored.GetSubsetIndex(1), stored.GetSubsetIndex(2), stored.materials.Length);

        Material material = stored.material;
        material.mainTexture = Stripes(Color.red);
        material.mainTextureOffset = new Vector2(2, 0);
        material.color = Color.blue;
        Note(material.mainTexture != null, material.mainTextureOffset.x, new Material(material).color);
        yield break;
    }

    public IEnumerator StaticBatch()
    {
        Mesh combined = CreateSquares(3);
        Transform root = Create(-2, 1, 0).transform;
        Renderer first = Show(Flat(Color.red), 0, -1, combined), last = Show(Flat(Color.green), 0, -1, combined);
        first.staticBatchRootTransform = last.staticBatchRootTransform = root;
        first.subsetIndex = 0;
        last.subsetIndex = 2;
        yield return Frame;
        NotePixels(-2, 1, 0, 1, 2, 1, 0, -1);
        Note(last.bounds.center.x, first.staticBatchIndex == last.staticBatchIndex);
    }

    public IEnumerator Lightmaps()
    {
        var material = new Material(Shader.Find("Lightmap-Diffuse"));
        material.SetTexture("_LightMap", Stripes(Color.red, Color.green));
        Texture2D atlas = Stripes(Color.white, Color.white, Color.blue, Color.cyan);
        LightmapSettings.lightmaps = new[] { new LightmapData(), new LightmapData { lightmap = atlas } };
        Show(material, -1, 0);
        Renderer baked = Show(material, 1, 0);
        baked.lightmapIndex = 1;
        baked.lightmapTilingOffset = new Vector4(0.5f, 1, 0.5f, 0);
        yield return Frame;
        NotePixels(-1.25f, 0, -0.75f, 0, 0.75f, 0, 1.25f, 0);
        Note(LightmapSettings.lightmaps[1].lightmap == atlas);
        DestroyImmediate(atlas);
        yield return Frame;
        NotePixels(1, 0);
    }

    public IEnumerator ReplacementShader()
    {
        Show(Flat(Color.red, "Tags { 'Kind' = 'A' }"), -2, 0);
        Show(Flat(Color.red, "Tags { 'Kind' = 'B' }"), 0, 0);
        Show(Flat(Color.red), 2, 0);
        Shader replacement = Compile(
            "SubShader { Tags { 'Kind' = 'A' } Pass { Color (0,1,0) } } " +
            "SubShader { Tags { 'Kind' = 'B' } Pass { Color (0,0,1) } Pass { Tags { 'LightMode' = 'ShadowCaster' } } }")
            .shader;
        view.SetReplacementShader(replacement, "Kind");
        yield return Frame;
        NotePixels(-2, 0, 0, 0, 2, 0);
        view.ResetReplacementShader();
        view.RenderWithShader(replacement, "");
        NotePixels(2, 0);
        yield return Frame;
        NotePixels(2, 0);
    }

    public IEnumerator GlobalProperties()
    {
        Show(Compile("SubShader { Pass { Color [_Tint] } }"), -1, 0);
        Show(Compile("SubShader { Pass { SetTexture [_Shared] { matrix [_Shift] } } }"), 1, 0);
        Shader.SetGlobalColor("_Tint", Color.cyan);
        Shader.SetGlobalTexture("_Shared", Stripes(Color.red, Color.green));
        Shader.SetGlobalMatrix("_Shift", Matrix4x4.TRS(new Vector3(0.5f, 0, 0), Quaternion.identity, Vector3.one));
        yield return Frame;
        NotePixels(-1, 0, 0.75f, 0, 1.25f, 0);
        Shader.SetGlobalTexGenMode("_Shared", TexGenMode.CubeNormal);
        yield return Frame;
    }

    public IEnumerator GlobalFloatsAndGeneratedCoordinates()
    {
        Show(Compile("SubShader { Pass { Color (1, [_Level], 0) } }"), -1, 0);
        Show(Compile("SubShader { Pass { SetTexture [_Band] } }"), 1, 0);
        Shader.SetGlobalFloat("_Level", 1);
        Shader.SetGlobalTexture("_Band", Stripes(Color.red, Color.green, Color.blue, Color.white));
        Shader.SetGlobalMatrix("_Slide", Matrix4x4.TRS(new Vector3(0.25f, 0, 0), Quaternion.identity, Vector3.one));
        Shader.SetGlobalTextureMatrixName("_Band", "_Slide");
        // At x = 1.125 the mesh's own u is 0.625, and the object's x is 0.125.
        yield return Frame;
        NotePixels(-1, 0, 1.125f, 0);
        Shader.SetGlobalTexGenMode("_Band", TexGenMode.ObjectLinear);
        yield return Frame;
        NotePixels(1.125f, 0);
    }

    public IEnumerator StaticPropertiesAndLevelsOfDetail()
    {
        Material material = Compile(
            "Properties { _Paint ('', static Color) = (1,0,0) _Size ('', static Float) = 2 _Map ('', static 2D) = '' {} } " +
            "SubShader { LOD 200 Pass { Color [_Paint] } } SubShader { LOD 100 Pass { SetTexture [_Map] } }");
        Show(material, 0, 0);
        Shader shader = material.shader;
        Texture2D map = Stripes(Color.blue);
        Note(shader.GetStaticColor("_Paint"), shader.GetStaticFloat("_Size"), shader.GetStaticTexture("_Map") == null);
        shader.SetStaticColor("_Paint", Color.green);
        shader.SetStaticTexture("_Map", map);
        Note(shader.GetStaticTexture("_Map") == map);
        foreach (int limit in new[] { 150, int.MaxValue }) {
            Shader.globalMaximumLOD = limit;
            yield return Frame;
            NotePixels(0, 0);
        }
    }

    public IEnumerator PixelMatricesAndWinding()
    {
        yield return Frame;
        Mesh square = CreateSquares(1);
        System.Action<Color, float, float, float> draw = (color, x, y, size) => {
            Flat(color, "ZTest Always").SetPass(0);
            Graphics.DrawMeshImmediate(square, Matrix4x4.TRS(new Vector3(x, y, 0), Quaternion.identity, Vector3.one * size));
        };
        Camera.SetupCurrent(view);
        GL.LoadPixelMatrix();
        draw(Color.red, 80, 240, 20);
        GL.LoadPixelMatrix(10, 16, 20, 24);
        draw(Color.green, 15, 23, 1);
        GL.SetRevertBackfacing(true);
        draw(Color.white, 13, 22, 1);
        GL.SetRevertBackfacing(false);
        GL.Viewport(new Rect(240, 0, 240, 160));
        GL.LoadOrtho();
        draw(Color.blue, 0.5f, 0.5f, 4);
        NotePixels(-2, 1, 2, 1, 0, 0.25f, 2, -1, -2, -1);
    }

    public IEnumerator SingleVerticesDrawNothing()
    {
        yield return Frame;
        GL.modelview = Matrix4x4.Scaling(Vector3.one * 2);
        Note(GL.modelview[0, 0]);
        GL.LoadIdentity();
        Note(GL.modelview[0, 0]);
        GL.LoadOrtho();
        Flat(Color.red, "ZTest Always Cull Off").SetPass(0);
        GL.Begin(GL.Triangles);
        GL.Vertex3(0, 0, 0);
        GL.Vertex3(0, 2, 0);
        GL.Vertex(Vector3.axisX * 2);
        GL.End();
        NotePixels(-1, -1);
        GL.Begin(2);
    }

    public IEnumerator RenderTextureSettings()
    {
        var target = new RenderTexture(8, 4, 20);
        Note(target.width, target.height, target.depth, target.IsCreated(), target.Create(), target.IsCreated());
        target.depth = 1;
        Note(target.depth, target.IsCreated(), target.GetTexelOffset() == Vector2.zero);
        RenderTexture.enabled = false;
        Note(target.Create());
        RenderTexture.enabled = true;
        Note(view.RenderToCubemap(new Cubemap(4, TextureFormat.ARGB32, false)));
        yield break;
    }

    public IEnumerator TemporaryTarget()
    {
        RenderTexture target = RenderTexture.GetTemporary(64, 16, 16);
        view.backgroundColor = Color.blue;
        view.targetTexture = target;
        view.Render();
        view.targetTexture = null;
        RenderTexture.active = target;
        Note(ReadPixel(63, 15), view.aspect, Screen.width, Screen.height);
        RenderTexture.active = null;
        RenderTexture.ReleaseTemporary(target);
        Note(RenderTexture.GetTemporary(64, 16, 16) == target, RenderTexture.GetTemporary(64, 16, 16) == target);
        Note(target.isPowerOfTwo);
        yield break;
    }

    public IEnumerator ReleasedAndDestroyedTextures()
    {
        var target = new RenderTexture(8, 8, 0);
        Material material = Compile(Textured);
        material.mainTexture = target;
        Show(material, 0, 0);
        foreach (Color color in new[] { Color.red, Color.green }) {
            target.Release();
            RenderTexture.active = target;
            GL.Clear(false, true, color);
            RenderTexture.active = null;
            yield return Frame;
            NotePixels(0, 0);
        }
        DestroyImmediate(target);
        yield return Frame;
        NotePixels(0, 0);
    }

    // Before any grab pass: for those the cameras' pictures are copied to the screen last.
    public IEnumerator GUIAfterATargetIsLeftActive()
    {
        Texture2D blue = Stripes(Color.blue);
        var target = new RenderTexture(8, 8, 0);
        var painter = Add<HookedCamera>(view.gameObject);
        painter.preCull = () => {};
        painter.postRender = () => RenderTexture.active = target;
        Add<HookedGUI>(Create(0, 0, 0)).draw =
            () => GUI.DrawTexture(new Rect(0, 0, Screen.width / 2, Screen.height), blue);
        yield return Frame;
        RenderTexture.active = null;
        NotePixels(-1, 0, 1, 0);
    }

    public IEnumerator GrabPassOfAnOverlayCamera()
    {
        view.backgroundColor = Color.green;
        view.cullingMask = 1;
        Show(Flat(Color.red), 1, 1);
        Camera overlay = CreateCamera(CameraClearFlags.Depth);
        overlay.rect = new Rect(0.5f, 0, 0.5f, 1);
        overlay.cullingMask = 2;
        GameObject pane = Show(Compile(Inverting), -0.5f, 0.5f).gameObject;
        pane.layer = 1;
        yield return Frame;
        NotePixels(2.5f, -1, 1, 1.25f, 1, 0.75f, 1, 0.25f);
    }

    // One camera takes three pictures in one frame, then the view shows two panes with textures of different sizes.
    public IEnumerator GlassInEachPicture()
    {
        Camera photographer = CreateCamera(CameraClearFlags.SolidColor);
        photographer.enabled = false;
        photographer.targetTexture = new RenderTexture(60, 40, 16);
        Color[] walls = { Color.red, Color.green, Color.blue };
        for (int i = 0; i < walls.Length; ++i) {
            string glass = i == 1 ? Inverting.Replace("GrabPass { }", "GrabPass { TextureSize 64 }") : Inverting;
            Show(Flat(walls[i]), 2 * i - 2, 0).transform.Translate(0, 0, 1);
            Show(Compile(glass), 2 * i - 2, 0);
            photographer.transform.position = new Vector3(2 * i - 2, 0, -10);
            photographer.Render();
            RenderTexture.active = photographer.targetTexture;
            Note(ReadPixel(30, 20));
            RenderTexture.active = null;
        }
        yield return Frame;
        NotePixels(-2, 0, 0, 0, 2, 0);
    }

    public IEnumerator ImageFilterOfAnOverlayCamera()
    {
        Show(Flat(Color.red), 2, 1);
        Camera overlay = CreateCamera(CameraClearFlags.Depth);
        overlay.cullingMask = 0;
        var size = new Vector3(6, 4, 1);
        Material inverting = Compile("SubShader { Pass { ZTest Always SetTexture [_Image] { combine one - texture } } }");
        Add<HookedFilter>(overlay.gameObject).filter = (source, destination) => {
            RenderTexture.active = destination;
            source.SetGlobalShaderProperty("_Image");
            inverting.SetPass(0);
            Graphics.DrawMeshNow(CreateSquares(1), Matrix4x4.TRS(Vector3.zero, Quaternion.identity, size));
        };
        yield return Frame;
        NotePixels(2, 1, -2, -1);
    }

    private static void DrawSource(RenderTexture source, RenderTexture destination)
    {
        RenderTexture.active = destination;
        GL.PushMatrix();
        GL.LoadPixelMatrix(0, Screen.width, Screen.height, 0);
        Graphics.DrawTexture(new Rect(0, 0, Screen.width, Screen.height), source);
        GL.PopMatrix();
    }

    public IEnumerator ImageFilterThatDrawsItsSource()
    {
        Show(Flat(Color.red), 0, 0);
        Add<HookedFilter>(view.gameObject).filter = DrawSource;
        yield return Frame;
        NotePixels(0, 0, 2, 0);
    }

    public IEnumerator ImageFiltersOnHalvesOfATexture()
    {
        var target = new RenderTexture(8, 8, 0) { isPowerOfTwo = false };
        foreach (Color color in new[] { Color.red, Color.blue }) {
            Camera half = CreateCamera(CameraClearFlags.SolidColor);
            half.backgroundColor = color;
            half.targetTexture = target;
            half.rect = new Rect(color.b / 2, 0, 0.5f, 1);
            for (int i = 0; i <= color.r; ++i) Add<HookedFilter>(half.gameObject).filter = DrawSource;
            half.Render();
        }
        RenderTexture.active = target;
        Note(ReadPixel(3, 4), ReadPixel(4, 4));
        RenderTexture.active = null;
        yield break;
    }

    public IEnumerator RectangleTextureInTheGUI()
    {
        var target = new RenderTexture(100, 60, 0) { isPowerOfTwo = false };
        RenderTexture.active = target;
        GL.Clear(false, true, Color.red);
        RenderTexture.active = null;
        GameObject panel = Create(0, 0, 0);
        Add<HookedGUI>(panel).draw =
            () => GUI.DrawTexture(new Rect(0, 0, Screen.width / 2, Screen.height), target);
        yield return Frame;
        NotePixels(-1, 0, 1, 0);
    }

    public IEnumerator TurnedUnderStretchedParent()
    {
        Transform parent = Create(0, 0, 0).transform, child = Show(Flat(Color.red), 0, 0).transform;
        child.parent = parent;
        parent.localScale = new Vector3(3, 1, 1);
        yield return Frame;
        child.Rotate(0, 0, 90);
        yield return Frame;
        NotePixels(1.25f, 0, 0, 1.25f);
    }

    public IEnumerator ValuesThatGLRefuses()
    {
        Show(Flat(Color.red, "Blend One SrcAlphaSaturate Fog { Mode Exp Density -1 }"), 0, 0);
        yield return Frame;
        NotePixels(0, 0);
        GL.Viewport(new Rect(3e9f, 3e9f, 3e9f, 3e9f));
    }

    // Where the depths of the layers differ, stripes of the blue square stay bare.
    public IEnumerator MarksOverADistantRenderer()
    {
        view.orthographic = false;
        view.fieldOfView = 0.3f;
        view.transform.position = new Vector3(0, 0, -300);
        Mesh square = CreateSquares(1);
        Renderer marked = Show(Flat(Color.blue), 0, 0, square);
        marked.transform.rotation = Quaternion.Euler(20, 33, 10);
        Material red = Flat(Color.red, "ZWrite Off Blend One One"), green = Flat(Color.green, "ZWrite Off Blend One One");
        var marker = Add<HookedCamera>(view.gameObject);
        marker.preCull = () => {};
        marker.postRender = () => {
            red.SetPass(0);
            Graphics.DrawMeshNow(square, marked.transform.localToWorldMatrix);
            green.SetPass(0);
            marked.Render(0);
        };
        yield return Frame;
        NotePixels(0, 0);
        var picture = new Texture2D(Screen.width, Screen.height, TextureFormat.RGB24, false);
        picture.ReadPixels(new Rect(0, 0, Screen.width, Screen.height), 0, 0, false);
        Note(Array.FindAll(picture.GetPixels(0), color => color.b > 0.5f && color.r + color.g < 1.5f).Length);
    }

    // It has too many vertices to be merged with others, so GL transforms its normals.
    public IEnumerator FlattenedSphereDrawnByAScript()
    {
        var sun = Add<Light>(Create(0, 0, 0));
        sun.type = LightType.Directional;
        GameObject sphere = GameObject.CreatePrimitive(PrimitiveType.Sphere);
        Mesh mesh = ((MeshFilter)sphere.GetComponent(typeof(MeshFilter))).sharedMesh;
        DestroyImmediate(sphere);
        Material lit = Compile("SubShader { Pass { Lighting On Material { Diffuse (1,1,1) } } }");
        var painter = Add<HookedCamera>(view.gameObject);
        painter.preCull = () => {};
        painter.postRender = () => {
            Graphics.SetupVertexLights(new[] { sun });
            lit.SetPass(0);
            Graphics.DrawMeshNow(mesh, Matrix4x4.Scaling(new Vector3(2, 2, 0.1f)));
        };
        yield return Frame;
        NotePixels(0, 0, 0.95f, 0);
    }

    public IEnumerator ScriptPassThatDraws()
    {
        Material blue = Flat(Color.blue);
        Show(Compile("Properties { _Color ('', Color) = (0,1,0) } " +
                     "SubShader { ScriptPass { ScriptName 'UnsupportedPass' } } " +
                     "SubShader { ScriptPass { ScriptName 'HookedPass' } Pass { Color [_Color] } }"), 1, 0);
        HookedPass.apply = () => {
            blue.SetPass(0);
            Graphics.DrawMeshNow(CreateSquares(1), new Vector3(-1, 0, 0), Quaternion.identity);
            return false;
        };
        yield return Frame;
        NotePixels(-1, 0);
        HookedPass.apply = () => false;
        HookedPass.cleanup = () => blue.SetPass(0);
        yield return Frame;
        NotePixels(1, 0);
        HookedPass.cleanup = null;
    }

    public IEnumerator ScriptPassThatRendersACamera()
    {
        Add<Light>(Create(0, 0, 0)).type = LightType.Directional;
        Show(Flat(Color.red), 50, 0).gameObject.layer = 1;
        Camera mirror = CreateCamera(CameraClearFlags.SolidColor);
        mirror.transform.position = new Vector3(50, 0, 10);
        mirror.transform.Rotate(0, 180, 0);
        mirror.targetTexture = new RenderTexture(8, 8, 16);
        Material lit = Compile("SubShader { Pass { Lighting On Material { Diffuse (0,1,0) } } }");
        Show(Compile("SubShader { ScriptPass { ScriptName 'HookedPass' } }"), 1, 1);
        int calls = 0;
        HookedPass.apply = () => {
            if (++calls < 10) mirror.Render();
            return lit.SetPass(0);
        };
        yield return Frame;
        Note(calls);
        NotePixels(1, 1);
    }

    public IEnumerator EnabledInOnBecameInvisible()
    {
        Renderer shown = Show(Flat(Color.red), 0, 0);
        var keeper = Add<StaysEnabled>(shown.gameObject);
        yield return Frame;
        shown.enabled = false;
        yield return Frame;
        NotePixels(0, 0);
        keeper.enabled = false;
    }

    public IEnumerator MeshQueuedForDisabledCamera()
    {
        view.enabled = false;
        Graphics.DrawMesh(CreateSquares(1), Vector3.zero, Quaternion.identity, Flat(Color.red), 0, view);
        yield return Frame;
        yield return null;
        view.enabled = true;
        yield return Frame;
        NotePixels(0, 0);
    }

    public IEnumerator TextureCallsThatFail()
    {
        Texture2D tile = Stripes(Color.red, Color.red), texture = Stripes(Color.red);
        Note(texture.PackTextures(new[] { tile, tile, tile }, int.MaxValue) == null);
        Note(texture.LoadImage(new byte[] { 1, 2, 3 }), texture.width);
        yield break;
    }

    public IEnumerator SkyboxAndLensFlare()
    {
        view.orthographic = false;
        view.clearFlags = CameraClearFlags.Skybox;
        view.gameObject.AddComponent("FlareLayer");
        var sky = Add<Skybox>(view.gameObject);
        sky.material = Flat(Color.blue, "Cull Off ZWrite Off");
        var glare = Add<LensFlare>(Create(0, 0, 0));
        glare.flare = flare;
        yield return new WaitForSeconds(0.5f);
        glare.color = Color.red;
        yield return Frame;
        NotePixels(0, 0, 2.5f, 1.5f);
        sky.enabled = false;
        glare.brightness = 0;
        yield return Frame;
        NotePixels(0, 0);
    }

    // The screen has no alpha either.
    public IEnumerator AroundTheCamera()
    {
        view.backgroundColor = new Color(0, 1, 0, 0);
        yield return Frame;
        view.rect = new Rect(0, 0, 0.5f, 1);
        yield return Frame;
        NotePixels(-2, 0, 2, 0);
        Note(ReadPixel(10, 10).a);
    }

    public IEnumerator SkyThatIsNotDrawn()
    {
        view.clearFlags = CameraClearFlags.Skybox;
        Add<Skybox>(view.gameObject).material = Flat(Color.blue, "Cull Off ZWrite Off");
        view.SetReplacementShader(Flat(Color.white, "Tags { 'Kind' = 'A' }").shader, "Kind");
        Renderer moving = Show(Flat(Color.red, "Tags { 'Kind' = 'A' }"), -2, 0);
        yield return Frame;
        moving.transform.Translate(4, 0, 0);
        yield return Frame;
        NotePixels(2, 0, -2, 0);
    }

    public IEnumerator SkyAfterAMirroredRendererDrawnByAScript()
    {
        Renderer mirrored = Show(Flat(Color.red), -1, 0);
        mirrored.transform.localScale = new Vector3(-1, 1, 1);
        var painter = Add<HookedCamera>(view.gameObject);
        painter.preCull = () => {};
        painter.postRender = () => mirrored.Render(0);
        Camera next = CreateCamera(CameraClearFlags.Skybox);
        next.rect = new Rect(0.5f, 0, 0.5f, 1);
        Add<Skybox>(next.gameObject).material = Flat(Color.blue);
        yield return Frame;
        NotePixels(-1, 0, 1, 1);
    }

    public IEnumerator QueuedMeshes()
    {
        Material material = Flat(Color.white);
        var properties = new MaterialPropertyBlock();
        properties.AddColor("_Color", Color.red);
        Show(material, 1, 0);
        var projector = Add<Projector>(Create(0, -1, -5));
        projector.orthographic = true;
        projector.orthographicSize = 0.1f;
        projector.material = Flat(Color.blue, "ZWrite Off Offset -1, -1");
        yield return null;
        Mesh mesh = CreateSquares(1);
        Graphics.DrawMesh(mesh, new Vector3(-1, 0, 0), Quaternion.identity, material, 0, null, 0, properties);
        Graphics.DrawMesh(mesh, new Vector3(0, -1, 0), Quaternion.identity, material, 0);
        yield return Frame;
        NotePixels(-1, 0, 1, 0, 0, -1);
        Note(material.color);
    }

    public IEnumerator CopiedAndMixedMaterials()
    {
        const string Tinted = "Properties { _Color ('', Color) = (1,1,1) _MainTex ('', 2D) = '' {} } SubShader { Pass { } }";
        Material source = Compile(Tinted), copy = Compile(Tinted);
        source.color = Color.blue;
        source.mainTexture = Stripes(Color.red);
        source.mainTextureScale = new Vector2(2, 1);
        copy.CopyPropertiesFromMaterial(source);
        Note(new Material(copy).color, copy.mainTexture == source.mainTexture, copy.mainTextureScale.x);
        copy.Lerp(source, Flat(Color.green), 1);
        Note(new Material(copy).color);
        yield break;
    }

    private Camera SplitScreen()
    {
        Camera right = CreateCamera(CameraClearFlags.SolidColor);
        view.rect = new Rect(0, 0, 0.5f, 1);
        right.rect = new Rect(0.5f, 0, 0.5f, 1);
        return right;
    }

    public IEnumerator OwnCarHiddenFromItsDriver()
    {
        SplitScreen();
        Renderer car = Show(Flat(Color.red), 0, 0);
        var driver = Add<HookedCamera>(view.gameObject);
        driver.preCull = () => car.enabled = false;
        driver.postRender = () => car.enabled = true;
        yield return Frame;
        yield return Frame;
        NotePixels(-1.5f, 0, 1.5f, 0);
    }

    public IEnumerator LabelThatFacesEachCamera()
    {
        Transform right = SplitScreen().transform;
        right.position = new Vector3(-10, 0, 0);
        right.Rotate(0, 90, 0);
        Renderer label = Show(Flat(Color.green), 0, 0);
        Add<HookedRenderer>(label.gameObject).willRender =
            () => label.transform.rotation = Camera.current.transform.rotation;
        yield return Frame;
        yield return Frame;
        NotePixels(-1.5f, 0, 1.5f, 0);
    }

    public IEnumerator SeenOnceOnRequest()
    {
        Renderer bullet = Show(Flat(Color.red), 50, 0);
        Camera photographer = CreateCamera(CameraClearFlags.SolidColor);
        photographer.transform.position = new Vector3(50, 0, -10);
        photographer.enabled = false;
        photographer.Render();
        Note(bullet.isVisible);
        yield return Frame;
        yield return Frame;
        yield return null;
        Note(bullet.isVisible);
    }

    // A skinned square is out of the view at first, then in front of a pane that stood before it.
    public IEnumerator BonesThatMoveIntoTheView()
    {
        var skin = Add<SkinnedMeshRenderer>(Create(10, 0, 4));
        Transform bone = Create(10, 0, 4).transform;
        bone.parent = skin.transform;
        Mesh square = CreateSquares(1);
        square.boneWeights = Array.ConvertAll(square.vertices, vertex => new BoneWeight { weight0 = 1 });
        square.bindposes = new[] { Matrix4x4.identity };
        skin.bones = new[] { bone };
        skin.sharedMesh = square;
        const string Transparent = "Tags { 'Queue' = 'Transparent' } ZWrite Off";
        skin.sharedMaterial = Flat(Color.red, Transparent);
        yield return Frame;
        NotePixels(0, 0);
        Renderer pane = Show(Flat(Color.blue, Transparent), 0, 0);
        bone.localPosition = new Vector3(-10, 0, -5);
        yield return Frame;
        NotePixels(0, 0);
        pane.enabled = false;
        yield return Frame;
        Note(skin.bounds.center.x);
        bone.localPosition = Vector3.zero;
        yield return Frame;
        yield return Frame;
        Note(skin.isVisible);
        skin.transform.localScale = new Vector3(18, 1, 1);
        yield return Frame;
        NotePixels(2, 0, 0, 0);
        skin.transform.localScale = Vector3.one;
        bone.position = Vector3.zero;
        yield return Frame;
        // Without bones the skin stays as it is.
        foreach (int count in new[] { 1, 0 }) {
            skin.bones = new Transform[count];
            square.bindposes = new Matrix4x4[count];
            yield return Frame;
            NotePixels(0, 0);
        }
    }

    // In one frame, a script poses a skinned square for each picture, and leaves it elsewhere for the next camera.
    public IEnumerator PosesOfPicturesOnRequest()
    {
        Camera photographer = CreateCamera(CameraClearFlags.SolidColor);
        photographer.enabled = false;
        photographer.targetTexture = new RenderTexture(60, 40, 16);
        var skin = Add<SkinnedMeshRenderer>(Create(0, 0, 0));
        Transform bone = Create(0, 0, 0).transform;
        Mesh square = CreateSquares(1);
        square.boneWeights = Array.ConvertAll(square.vertices, vertex => new BoneWeight { weight0 = 1 });
        square.bindposes = new[] { Matrix4x4.identity };
        skin.bones = new[] { bone };
        skin.sharedMesh = square;
        skin.sharedMaterial = Flat(Color.red);
        yield return Frame;
        var director = Add<HookedCamera>(view.gameObject);
        director.postRender = () => {};
        director.preCull = () => {
            foreach (int x in new[] { 0, 1, 20 }) {
                bone.position = new Vector3(x, 0, 0);
                photographer.transform.position = new Vector3(x - 1, 0, -10);
                photographer.Render();
                RenderTexture.active = photographer.targetTexture;
                Note(ReadPixel(40, 20));
                RenderTexture.active = null;
            }
            bone.position = new Vector3(-2, 0, 0);
        };
        yield return Frame;
        NotePixels(-2, 0);
    }

    // Without bone weights nothing is drawn, least of all the mesh before.
    public IEnumerator FigureThatGetsOtherMeshes()
    {
        Mesh figure = CreateSquares(1), plain = CreateSquares(3);
        figure.boneWeights = Array.ConvertAll(figure.vertices, vertex => new BoneWeight { weight0 = 1 });
        figure.bindposes = new[] { Matrix4x4.identity };
        var skin = Add<SkinnedMeshRenderer>(Create(0, 0, 0));
        skin.bones = new[] { skin.transform };
        skin.sharedMaterial = Flat(Color.red);
        foreach (Mesh mesh in new[] { figure, plain, figure, null, figure }) {
            skin.sharedMesh = mesh;
            yield return Frame;
            NotePixels(0, 0);
        }
        figure.boneWeights = new BoneWeight[0];
        yield return Frame;
        NotePixels(0, 0);
    }

    public IEnumerator RefractingObjectsHideWhatIsBehind()
    {
        string[] preparations = { "GrabPass { }", "OffScreenPass { }" };
        for (int i = 0; i < preparations.Length; ++i) {
            float x = 2 * i - 1;
            Show(Compile("SubShader { Tags { 'Queue' = 'Transparent' } " + preparations[i] + " Pass { Color (0,1,0) } }"), x, 0);
            Show(Flat(Color.red, "Tags { 'Queue' = 'Transparent+1' }"), x, 0).transform.Translate(0, 0, 1);
        }
        yield return Frame;
        NotePixels(-1, 0, 1, 0);
    }

    public IEnumerator RemovedColorsAndPartsOfAMesh()
    {
        Mesh mesh = CreateSquares(2);
        mesh.colors = Array.ConvertAll(mesh.vertices, vertex => Color.red);
        Material tinted = Compile("SubShader { Pass { BindChannels { Bind 'Vertex', vertex Bind 'Color', color } } }");
        Renderer car = Show(tinted, -1, 0, mesh);
        car.sharedMaterials = new[] { tinted, tinted };
        // Stretched, it is drawn from a copy of the mesh.
        car.transform.localScale = new Vector3(1, 2, 1);
        yield return Frame;
        NotePixels(-1, 0, 1, 0);
        mesh.subMeshCount = 1;
        yield return Frame;
        NotePixels(1, 0);
        mesh.colors = null;
        yield return Frame;
        NotePixels(-1, 0);
    }

    // The middle of each particle lies outside the view.
    public IEnumerator ParticlesAtTheEdge()
    {
        GameObject owner = Create(0, 0, 0);
        var emitter = (ParticleEmitter)owner.AddComponent("EllipsoidParticleEmitter");
        emitter.emit = false;
        var look = Add<ParticleRenderer>(owner);
        look.sharedMaterial = Compile("SubShader { Cull Off Pass { BindChannels { Bind 'Vertex', vertex Bind 'Color', color } } }");
        emitter.Emit(new Vector3(3.2f, 0, 0), Vector3.zero, 1, 9, Color.red);
        yield return Frame;
        NotePixels(2.8f, 0);
        emitter.ClearParticles();
        look.particleRenderMode = ParticleRenderMode.StretchForward;
        emitter.Emit(new Vector3(3.2f, 0, 0), new Vector3(-1, 0, 0), 0.5f, 9, Color.green);
        yield return Frame;
        NotePixels(2.8f, 0);
        emitter.ClearParticles();
        look.particleRenderMode = ParticleRenderMode.VerticalBillboard;
        look.widthCurve = AnimationCurve.Linear(0, 1, 1, 1);
        emitter.Emit(new Vector3(3.2f, 0, 0), Vector3.zero, 0.1f, 9, Color.blue);
        yield return Frame;
        NotePixels(2.8f, 0);
        emitter.particles = new Particle[0];
        look.particleRenderMode = ParticleRenderMode.Billboard;
        look.rotationCurve = new AnimationCurve(new Keyframe(0, 45), new Keyframe(1, 45));
        emitter.Emit(new Vector3(3.6f, 0, 0), Vector3.zero, 1, 9, Color.white);
        yield return Frame;
        NotePixels(2.95f, 0);
    }
}
