using System;
using OrvelEngine;

// Writes down what the engine makes of values that it cannot take as they are.
public class Clerk : MonoBehaviour
{
    private static void Write(object text) { Debug.Log("# " + text); }

    private static void Attempt(Action action)
    {
        try {
            action();
            Write("nothing happened");
        } catch (Exception exception) {
            Write(exception.GetType().Name + ": " + exception.Message);
        }
    }

    private void Awake()
    {
        CheckCameras();
        CheckLights();
        CheckTextures();
        CheckDownloads();
    }

    // Those that could not be made are finalised all the same.
    private static void CheckDownloads()
    {
        for (int i = 0; i < 3; ++i)
            Attempt(() => new WWW("http://localhost/"));
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    private static void CheckCameras()
    {
        GameObject first = new GameObject("First", typeof(Camera)), second = new GameObject("Second", typeof(Camera));
        first.tag = second.tag = "MainCamera";
        first.camera.enabled = false;
        Write(Camera.mainCamera.name + " " + Camera.allCameras.Length);

        Camera camera = second.camera;
        camera.rect = new Rect(-0.5f, 0, 1, 1);
        Write(camera.rect + " " + camera.pixelRect + " " + camera.aspect);
        camera.pixelRect = new Rect(0, 0, 320, 240);
        Write(camera.rect + " " + camera.WorldToViewportPoint(new Vector3(0, 0, 7)));
        Write(camera.ScreenPointToRay(new Vector3(160, 120, 99)));

        Plane[] planes = GeometryUtility.ExtractPlanes(camera);
        Write(planes.Length + " " + GeometryUtility.TestPlanesAABB(planes, new Bounds(Vector3.axisZ, Vector3.one)) +
              " " + GeometryUtility.TestPlanesAABB(planes, new Bounds(Vector3.axisZ * -9, Vector3.one)));

        camera.projectionMatrix = Matrix4x4.identity;
        camera.fieldOfView = 90;
        bool stays = camera.projectionMatrix.isIdentity;
        camera.ResetProjectionMatrix();
        Write(stays + " " + (camera.projectionMatrix.isIdentity));

        Attempt(() => camera.layerCullDistances = new float[31]);
        Attempt(() => camera.layerCullDistances = null);
        Write(camera.layerCullDistances.Length + " " + camera.RenderToCubemap((Cubemap)null));
        DestroyImmediate(first);
        DestroyImmediate(second);
        Attempt(() => camera.depth = 1);
    }

    private static void CheckLights()
    {
        Light light = new GameObject("Light", typeof(Light)).light;
        light.intensity = 10;
        light.range = -5;
        light.spotAngle = 200;
        light.type = LightType.Spot;
        light.cookie = new Texture2D(2, 4);
        Write(light.intensity + " " + light.range + " " + light.spotAngle + " " + (light.cookie == null));
        Write(Light.GetLights(LightType.Spot, 0).Length + " " + Light.GetLights(LightType.Spot, 40).Length);
        DestroyImmediate(light.gameObject);
    }

    private static void CheckTextures()
    {
        Attempt(() => new Texture2D(4, 4, TextureFormat.DXT1, false));
        Attempt(() => new Texture2D(-4, 4));
        Texture2D picture = new Texture2D(16, 8);
        Write(picture.format + " " + picture.mipmapCount + " " + picture.GetPixels(3).Length + " " +
              picture.GetPixels(4).Length);
        Attempt(() => picture.width = 16);

        picture.SetPixel(3, 2, Color.red);
        Texture2D copy = new Texture2D(1, 1);
        Write(copy.LoadImage(picture.EncodeToPNG()) + " " + copy.width + " " + copy.GetPixel(3, 2));
        Rect[] places = new Texture2D(1, 1).PackTextures(new Texture2D[] { picture, copy }, 0);
        Write(places[0] + " " + places[1]);
        Write(new Texture2D(1, 1).PackTextures(new Texture2D[] { picture }, 0, 8) == null);

        RenderTexture target = new RenderTexture(256, 128, 20);
        Write(target.width + " " + target.depth + " " + target.IsCreated() + " " + target.Create() + " " + target.IsCreated());
        Cubemap box = new Cubemap(4, TextureFormat.RGB24, false);
        box.SetPixel(CubemapFace.NegativeZ, 1, 1, Color.blue);
        Write(box.GetPixel(CubemapFace.NegativeZ, 1, 1) + " " + box.GetPixel(CubemapFace.PositiveZ, 1, 1));
    }
}
