using System;

namespace OrvelEngine {
    /// <summary>Ends a GUI function early; it is not reported as an error.</summary>
    public class GUIAbortException : Exception {
        public GUIAbortException() : base("") {}
    }
}
