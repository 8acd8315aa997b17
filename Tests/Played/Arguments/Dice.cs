using System.Collections;

// The search's random numbers, which no call of the engine disturbs.
public static class Dice
{
    private static System.Random random;

    public static void Seed(int seed) { random = new System.Random(seed); }
    public static int Below(int limit) { return random.Next(limit); }
    public static bool OneIn(int count) { return Below(count) == 0; }
    public static object Pick(IList values) { return values[Below(values.Count)]; }

    public static void Shuffle(IList values)
    {
        for (int i = values.Count - 1; i > 0; --i)
        {
            int other = Below(i + 1);
            object value = values[i];
            values[i] = values[other];
            values[other] = value;
        }
    }
}
