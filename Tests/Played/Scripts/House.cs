using OrvelEngine;

// Called like one of the engine's managers, which are no components.
public class GameManager : MonoBehaviour
{
    public bool[] isPaid;
    public sbyte[] floors;
    public Color sky = RenderSettings.fogColor;
}

public class House : MonoBehaviour
{
    public int number;
}
