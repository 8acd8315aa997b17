using OrvelEngine;

public class Feeler : MonoBehaviour
{
    private void OnMouseDown()
    {
        Debug.Log("# " + name + " is touched");
    }
}
