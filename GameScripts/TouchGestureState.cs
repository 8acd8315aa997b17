/// <summary>What the fingers on the screen are doing.</summary>
public enum TouchGestureState {
    Idle,
    /// <summary>One finger is down and may still become a gesture of two.</summary>
    FirstTouch,
    /// <summary>A single finger shows the way.</summary>
    MoveCharacter,
    /// <summary>Two fingers are down and have not moved much yet.</summary>
    TwoFingers,
    Zooming,
    Rotating,
    /// <summary>The gesture broke off; nothing counts until all fingers are up.</summary>
    WaitForRelease
}
