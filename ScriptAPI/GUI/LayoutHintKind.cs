namespace OrvelEngine {
    public enum LayoutHintKind {
        FixedWidth = 0,
        FixedHeight = 1,
        MinWidth = 2,
        MaxWidth = 3,
        MinHeight = 4,
        MaxHeight = 5,
        StretchWidth = 6,
        StretchHeight = 7,
        /// <summary>Between the items of a group.</summary>
        Spacing = 13
    }
}
