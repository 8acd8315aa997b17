namespace OrvelEngine {
    /// <summary>The base of what a coroutine yields to choose when it resumes.</summary>
    public class WaitInstruction {
    }
}
