using System;
using System.Runtime.Serialization;

namespace OrvelEngine {
    /// <summary>Thrown by the engine when a script asks for something that cannot be done.</summary>
    [Serializable]
    public class OrvelException : SystemException {
        public OrvelException() : this(EngineError.DefaultMessage) {}
        public OrvelException(string message) : this(message, null) {}
        public OrvelException(string message, Exception innerException) : base(message, innerException) {
            HResult = EngineError.ResultCode;
        }
        protected OrvelException(SerializationInfo info, StreamingContext context) : base(info, context) {}
    }
}
