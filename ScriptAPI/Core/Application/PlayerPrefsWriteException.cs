using System;

namespace OrvelEngine {
    public class PlayerPrefsWriteException : Exception {
        public PlayerPrefsWriteException(string message) : base(message) {}
    }
}
