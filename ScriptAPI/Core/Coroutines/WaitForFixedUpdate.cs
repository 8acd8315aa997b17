namespace OrvelEngine {
    /// <summary>Yield this in a coroutine to resume after the next fixed step.</summary>
    public class WaitForFixedUpdate : WaitInstruction {
    }
}
