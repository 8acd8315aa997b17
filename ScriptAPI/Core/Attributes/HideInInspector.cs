using System;

namespace OrvelEngine {
    /// <summary>Hides a serialized field in an editor.</summary>
    [AttributeUsage(AttributeTargets.Field)]
    public class HideInInspector : Attribute {
    }
}
