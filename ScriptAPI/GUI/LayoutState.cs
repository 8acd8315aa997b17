using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// The layout tree of one script or window, built in the layout event and read in the following ones.
    /// </summary>
    internal class LayoutState {
        public LayoutBox rootGroup { get; private set; }
        /// <summary>Areas, each of which is placed on its own.</summary>
        public LayoutBox freeGroups { get; private set; }
        /// <summary>The open groups, the innermost on top.</summary>
        public readonly Stack<LayoutBox> groupStack = new Stack<LayoutBox>();

        public LayoutState() { StartOver(); }

        /// <summary>Forgets what was laid out.</summary>
        public void StartOver() {
            rootGroup = new LayoutBox();
            freeGroups = new LayoutBox();
            CloseGroups();
        }

        /// <summary>An event that ended with an exception may have left some open.</summary>
        public void CloseGroups() {
            groupStack.Clear();
            groupStack.Push(rootGroup);
        }
    }
}
