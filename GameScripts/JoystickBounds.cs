using OrvelEngine;

/// <summary>The limits of a touch joystick's travel, as pixel insets of its texture.</summary>
public class JoystickBounds {
    public Vector2 minInset;
    public Vector2 maxInset;
}
