using OrvelEngine;

public class AssetLoader : MonoBehaviour
{
    private static void Log(string topic, params Object[] assets)
    {
        string line = "# " + topic + ":";
        foreach (Object asset in assets) line += asset ? " " + asset.GetType().Name + "/" + asset.name : " null";
        Debug.Log(line);
    }

    private void Start()
    {
        Log("resources", Resources.Load("PROPS/lamp"), Resources.Load("Props/Lamp", typeof(Light)),
            Resources.Load("Props/Lamp", typeof(Material)), Resources.Load("Lamp"), Resources.Load("Loader"));
        Log("resources", Resources.LoadAll("Props", typeof(Material)));
        Log("resources", Resources.GetBuiltinResource(typeof(Mesh), "Cube.mb", HideFlags.Kept),
            Resources.GetBuiltinResource(typeof(Material), "Cube.mb", HideFlags.Kept));

        var bundle = (AssetBundle)Resources.Load("Pack");
        bundle.Unload(true);
        Log("bundle", bundle.mainAsset, bundle.Load("ICE"), bundle.Load("lamp", typeof(Light)), bundle.Load("fire"));
        Log("bundle", bundle.LoadAll(typeof(GameObject)));

        Object created = AssetUtility.CreateEngineObject("PhysicMaterial");
        created.name = "New";
        AssetUtility.SaveAsset(created);
        AssetUtility.AddAssetToSameFile(created, bundle);
        const string builtins = "Library/orvel default resources";
        Log("utility", created, AssetUtility.CreateEngineObject("Light"),
            AssetUtility.LoadWithPathAndFileID(builtins, 10202), AssetUtility.LoadWithPathAndFileID("missing", 1));
        Debug.Log("# utility: " + (AssetUtility.GetObjectCountAtPath(builtins) >= 119) + " " +
                  AssetUtility.GetObjectCountAtPath("missing"));

        // An asset that is read from its file again has lost what scripts changed.
        Renderer user = GameObject.CreatePrimitive(PrimitiveType.Cube).renderer;
        user.sharedMaterial = (Material)Resources.Load("Props/Paint");
        user.sharedMaterial.name = "Changed";
        Application.GarbageCollectUnusedAssets();
        Log("collection", Resources.Load("Props/Paint"));
        user.sharedMaterial = null;
        Application.GarbageCollectUnusedAssets();
        Log("collection", Resources.Load("Props/Paint"));
    }
}
