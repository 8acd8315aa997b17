namespace OrvelEngine {
    public enum EventType {
        MouseDown = 0,
        MouseUp = 1,
        /// <summary>With no button held.</summary>
        MouseMove = 2,
        /// <summary>With a button held.</summary>
        MouseDrag = 3,
        KeyDown = 4,
        KeyUp = 5,
        OtherInput = 6,
        /// <summary>Everything is drawn.</summary>
        Repaint = 7,
        /// <summary>Precedes every other event: controls report the size they need.</summary>
        Layout = 8,
        Ignore = 11,
        /// <summary>A control has consumed the event.</summary>
        Used = 12
    }
}
