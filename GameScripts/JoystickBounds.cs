using OrvelEngine;

/// <summary>How far the thumb of a touch joystick may go, as places of its texture in pixels.</summary>
public class JoystickBounds {
    public Vector2 minInset;
    public Vector2 maxInset;
}
