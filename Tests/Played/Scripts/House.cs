using OrvelEngine;

public class House : MonoBehaviour
{
    public int number;
}
