namespace OrvelEngine {
    /// <summary>Yield this in a coroutine to resume at the end of the frame.</summary>
    public class WaitForEndOfFrame : WaitInstruction {
    }
}
