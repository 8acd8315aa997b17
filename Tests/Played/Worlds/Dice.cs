// The random numbers of a seed. Those of System.Random resemble each other for seeds that do.
class Dice {
    private ulong state;

    public Dice(int seed) { state = (ulong)seed; }

    public float Next(float from, float below) => from + (below - from) * Roll();
    public int NextInt(int from, int below) => from + (int)(Roll() * (below - from));
    public bool Chance(float share) => Roll() < share;
    public T Pick<T>(params T[] choice) => choice[NextInt(0, choice.Length)];

    // From 0 to below 1, by the generator SplitMix64.
    private float Roll() {
        unchecked {
            state += 0x9E3779B97F4A7C15;
            ulong mixed = (state ^ (state >> 30)) * 0xBF58476D1CE4E5B9;
            mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
            return ((mixed ^ (mixed >> 31)) >> 40) / (float)(1 << 24);
        }
    }
}
