namespace OrvelEngine {
    /// <summary>Yielded by a coroutine to go on after the next fixed step.</summary>
    public class WaitForFixedUpdate : WaitInstruction {
    }
}
