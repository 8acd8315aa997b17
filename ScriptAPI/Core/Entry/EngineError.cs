namespace OrvelEngine {
    /// <summary>Constants that the engine's exceptions share.</summary>
    internal static class EngineError {
        public const string DefaultMessage = "The engine reported an error.";
        public const int ResultCode = unchecked((int)0x80004003);
    }
}
