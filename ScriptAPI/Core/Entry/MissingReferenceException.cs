using System;
using System.Runtime.Serialization;

namespace OrvelEngine {
    /// <summary>Thrown when a destroyed object is used.</summary>
    [Serializable]
    public class MissingReferenceException : SystemException {
        public MissingReferenceException() : this(EngineError.DefaultMessage) {}
        public MissingReferenceException(string message) : this(message, null) {}
        public MissingReferenceException(string message, Exception innerException) : base(message,
                                         innerException) {
            HResult = EngineError.ResultCode;
        }
        protected MissingReferenceException(SerializationInfo info, StreamingContext context)
            : base(info, context) {}
    }
}
