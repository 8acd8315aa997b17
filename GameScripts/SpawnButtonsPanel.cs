using OrvelEngine;

/// <summary>A row of five image buttons; the last two instantiate a prefab.</summary>
public class SpawnButtonsPanel : MonoBehaviour {
    private const int ButtonSize = 36;
    private const int RowLeft = 122;
    private const int RowTop = 279;
    private const int ButtonPitch = 50;

    public Texture image1;
    public Texture image2;
    public Texture image3;
    public Texture image4;
    public Object prefab4;
    public Texture image5;
    public Object prefab5;
    public GUIStyle buttonStyle;
    /// <summary>The position and rotation of new instances.</summary>
    public Transform spawnPoint;

    private void Start() { RandomSeeder.SeedRandom(); }

    private void OnGUI() {
        Button(0, image1);
        Button(1, image2);
        Button(2, image3);
        if (Button(3, image4))
            SpawnFourth();
        if (Button(4, image5))
            SpawnFifth();
    }

    private bool Button(int index, Texture image) =>
        GUI.Button(new Rect(RowLeft + index * ButtonPitch, RowTop, ButtonSize, ButtonSize), image, buttonStyle);

    public void SpawnFourth() { Spawn(prefab4); }
    public void SpawnFifth() { Spawn(prefab5); }

    private void Spawn(Object prefab) { Instantiate(prefab, spawnPoint.position, spawnPoint.rotation); }
}
