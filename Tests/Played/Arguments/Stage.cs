using OrvelEngine;

// Completes the level with what only scripts can make, and lists its objects.
public class Stage : MonoBehaviour
{
    public static Stage current;

    public Object[] assets;
    public Font font;

    private readonly System.Collections.Hashtable gameObjects = new System.Collections.Hashtable();
    private GUIStyle style;

    // The game objects under the names that they had at first.
    public GameObject this[string name] { get { return (GameObject)gameObjects[name]; } }

    private void Awake()
    {
        current = this;
        foreach (GameObject found in FindObjectsOfTypeAll(typeof(GameObject)))
            if (!found.GetComponent(typeof(Director)) && found != gameObject) gameObjects[found.name] = found;
        style = new GUIStyle { font = font };
        style.normal.textColor = Color.yellow;
        DrawLine((LineRenderer)this["Line"].renderer);
        Skin((SkinnedMeshRenderer)this["Puppet"].renderer);
        Plant();
    }

    private void OnGUI()
    {
        GUI.Label(new Rect(10, 220, 100, 20), "Label", style);
    }

    private static void DrawLine(LineRenderer line)
    {
        line.SetVertexCount(2);
        line.SetPosition(0, new Vector3(2, 3, 0));
        line.SetPosition(1, new Vector3(2, 5, 0));
    }

    private static void Skin(SkinnedMeshRenderer skin)
    {
        var weight = new BoneWeight { weight0 = 1 };
        skin.bones = new[] { skin.transform.GetChild(0) };
        skin.sharedMesh = new Mesh {
            vertices = new[] { Vector3.zero, Vector3.axisY, Vector3.axisX },
            triangles = new[] { 0, 1, 2 },
            boneWeights = new[] { weight, weight, weight },
            bindposes = new[] { Matrix4x4.identity }
        };
    }

    public void Plant()
    {
        TerrainData data = ((Terrain)this["Ground"].GetComponent(typeof(Terrain))).terrainData;
        data.Init(17, 16, 16);
        data.baseMapResolution = 16;
        data.size = new Vector3(3, 1, 3);
        data.detailPrototypes = new[] {
            new DetailPrototype { texturePrototype = data.splatPrototypes[0].texture }
        };
        data.SetDetailLayer(2, 2, 0, new[,] { { 1 } });
        data.treePrototypes = new[] { new TreePrototype { prefab = this["Tree"] } };
        data.treeInstances = new[] {
            new TreeInstance {
                position = new Vector3(0.8f, 0, 0.5f), widthScale = 0.5f, heightScale = 1,
                color = Color.white, lightmapColor = Color.white
            }
        };
    }

    public Specimens CollectSpecimens()
    {
        var specimens = new Specimens();
        foreach (GameObject each in gameObjects.Values)
        {
            specimens.Add(each);
            foreach (Component component in each.GetComponents(typeof(Component))) specimens.Add(component);
        }
        foreach (Object asset in assets) specimens.Add(asset);
        RaycastHit hit;
        Physics.Raycast(new Vector3(110, 5, 0), -Vector3.axisY, out hit);
        iPhoneKeyboard keyboard = iPhoneKeyboard.Open("");
        keyboard.active = false;
        object[] others = {
            font, hit, new Texture2D(16, 16), new Cubemap(4, TextureFormat.RGB24, true), new RenderTexture(16, 16, 16),
            ((SkinnedMeshRenderer)this["Puppet"].renderer).sharedMesh, this["Dancer"].animation["Nod"],
            AnimationCurve.Linear(0, 0, 1, 1), Network.player, this["Ball"].networkView.viewID, Matrix4x4.identity,
            Quaternion.identity, new Ping("127.0.0.1"), keyboard, new MovieTexture(),
            new MenuPath("Path"), new MenuCommand("Name"), new WaitForSeconds(0), System.Text.Encoding.UTF8
        };
        foreach (object other in others) specimens.Add(other);
        return specimens;
    }
}
