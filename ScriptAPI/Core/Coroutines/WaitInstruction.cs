namespace OrvelEngine {
    /// <summary>What a coroutine yields to go on later than the next frame.</summary>
    public class WaitInstruction {
    }
}
