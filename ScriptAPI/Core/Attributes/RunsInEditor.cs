using System;

namespace OrvelEngine {
    /// <summary>Marks a script that also runs while its scene is edited.</summary>
    [AttributeUsage(AttributeTargets.Class)]
    public class RunsInEditor : Attribute {
    }
}
