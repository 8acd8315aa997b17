using System;

namespace OrvelEngine {
    /// <summary>The name under which an editor offers to call the method.</summary>
    [AttributeUsage(AttributeTargets.Method)]
    public class MenuCommand : Attribute {
        private readonly string m_Name;

        public MenuCommand(string name) { m_Name = name; }

        public string name => m_Name;
    }
}
