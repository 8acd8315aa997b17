using System;
using System.Runtime.Serialization;

namespace OrvelEngine {
    /// <summary>Thrown when a script uses a reference field that was never assigned.</summary>
    [Serializable]
    public class UnassignedReferenceException : SystemException {
        public UnassignedReferenceException() : this(EngineError.DefaultMessage) {}
        public UnassignedReferenceException(string message) : this(message, null) {}
        public UnassignedReferenceException(string message, Exception innerException) : base(message,
                                            innerException) {
            HResult = EngineError.ResultCode;
        }
        protected UnassignedReferenceException(SerializationInfo info, StreamingContext context)
            : base(info, context) {}
    }
}
