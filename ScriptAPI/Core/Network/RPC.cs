using System;

namespace OrvelEngine {
    /// <summary>Marks a script's method as one that other peers may call.</summary>
    [AttributeUsage(AttributeTargets.Method)]
    public class RPC : Attribute {
    }
}
