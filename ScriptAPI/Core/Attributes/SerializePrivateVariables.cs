using System;

namespace OrvelEngine {
    /// <summary>Marks a class whose private fields are serialized like its public ones.</summary>
    [AttributeUsage(AttributeTargets.Class)]
    public class SerializePrivateVariables : Attribute {
    }
}
