using System;

namespace OrvelEngine {
    /// <summary>Ends a GUI function early; it is no error.</summary>
    public class GUIAbortException : Exception {
        public GUIAbortException() : base("") {}
    }
}
