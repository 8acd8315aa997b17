namespace OrvelEngine {
    /// <summary>Yielded by a coroutine to go on at the end of the frame.</summary>
    public class WaitForEndOfFrame : WaitInstruction {
    }
}
