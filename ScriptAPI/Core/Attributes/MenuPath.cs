using System;

namespace OrvelEngine {
    /// <summary>Where an editor's menu lists the script.</summary>
    [AttributeUsage(AttributeTargets.Class)]
    public class MenuPath : Attribute {
        private readonly string m_Path;

        public MenuPath(string path) { m_Path = path; }

        public string path => m_Path;
    }
}
