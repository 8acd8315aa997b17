using System;
using System.Runtime.Serialization;

namespace OrvelEngine {
    /// <summary>Thrown when a game object lacks the requested component.</summary>
    [Serializable]
    public class MissingComponentException : SystemException {
        public MissingComponentException() : this(EngineError.DefaultMessage) {}
        public MissingComponentException(string message) : this(message, null) {}
        public MissingComponentException(string message, Exception innerException) : base(message,
                                         innerException) {
            HResult = EngineError.ResultCode;
        }
        protected MissingComponentException(SerializationInfo info, StreamingContext context)
            : base(info, context) {}
    }
}
