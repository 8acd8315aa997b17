using OrvelEngine;

// Instantiates itself from the first event of a clip that plays automatically.
public class Echo : MonoBehaviour
{
    private const int LastFrame = 3;
    private static int echoes;

    private void OnCall()
    {
        if (++echoes < 1000 && Time.frameCount <= LastFrame) Instantiate(gameObject);
    }

    private void LateUpdate()
    {
        if (name == "Echo" && Time.frameCount <= LastFrame) Debug.Log("# Echo: " + echoes);
    }
}
