using System;

namespace OrvelEngine {
    /// <summary>Marks a class whose private fields are stored with the scene like its public ones.</summary>
    [AttributeUsage(AttributeTargets.Class)]
    public class SerializePrivateVariables : Attribute {
    }
}
