using System;
using System.Collections;
using OrvelEngine;

public enum Mood
{
    Glad,
    Hurried
}

[Serializable]
public class Bag
{
    public float weight;
    public TextAsset[] letters;
}

[Serializable]
public struct Stop
{
    public int minutes;
    public Transform house;
}

// Its fields come from the level; it says what it has got, and then goes its round.
public class Postman : MonoBehaviour
{
    public int round;
    public Mood mood;
    public Vector3 home;
    public string[] greetings;
    public TextAsset letter;
    public Transform[] houses;
    public House neighbour;
    public GameManager office;
    public Bag bag;
    public Stop[] stops;

    private void Tell()
    {
        Debug.Log("# " + name + " " + round + " " + mood + " " + home.z + " " + greetings[1] + " " + letter.text + " "
                  + houses[1].name + " " + neighbour.number + " " + bag.weight + " " + bag.letters[0].name + " "
                  + stops.Length + " " + stops[0].house.name + " " + (stops[1].house == null) + " " + office.isPaid[0] + " " + office.floors[0]);
    }

    private IEnumerator Start()
    {
        Tell();
        if (name != "Postman") yield break;
        Postman other = (Postman)Instantiate(this);
        other.Tell();
        yield return new WaitForSeconds(0.1f);
        Debug.Log("# after " + Time.frameCount + " frames");
        yield return new WaitForFixedUpdate();
        Debug.Log("# in a fixed step");
        yield return new WaitForEndOfFrame();
        Debug.Log("# at the end of the frame");
        yield return StartCoroutine(Rest());
        neighbour = null;
        Debug.Log("# " + neighbour.number);
    }

    private IEnumerator Rest()
    {
        yield return null;
        Debug.Log("# rested");
    }
}
