using System;

namespace OrvelEngine {
    /// <summary>Keeps a field that is stored with the scene out of sight in an editor.</summary>
    [AttributeUsage(AttributeTargets.Field)]
    public class HideInInspector : Attribute {
    }
}
