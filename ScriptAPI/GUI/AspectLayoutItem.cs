namespace OrvelEngine {
    /// <summary>A layout item whose height follows from its width.</summary>
    internal class AspectLayoutItem : LayoutItem {
        private readonly float aspect;

        /// <summary>The aspect is the width divided by the height.</summary>
        public AspectLayoutItem(float aspect, LayoutHint[] options)
            : base(0, 0, 0, 0, GUIStyle.none, options) {
            this.aspect = aspect;
        }

        public override void CalcHeight() { minHeight = maxHeight = rect.width / aspect; }
    }
}
