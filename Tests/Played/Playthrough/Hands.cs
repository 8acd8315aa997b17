using System.Reflection;
using OrvelEngine;

/// <summary>
/// Works the controls of a level. Recorded touches cannot react to the game, so the sticks' values are set directly.
/// In a level without sticks a recorded finger leads the character ahead, and the view is turned as by a twist.
/// </summary>
public class Hands {
    private const float DegreesPerRadian = 57.29578f;
    // At this many degrees off course the turn stick is pushed all the way.
    private const float FullTurnAngle = 30;

    private readonly TapToMoveController tapController;
    private readonly TouchJoystick moveStick, turnStick;
    private readonly Transform view;

    public bool hasSticks => !tapController;

    public Hands(GameObject player, Transform view) {
        this.view = view;
        tapController = (TapToMoveController)player.GetComponent(typeof(TapToMoveController));
        if (tapController)
            return;
        moveStick = TakeStick("Move Stick");
        turnStick = TakeStick("Turn Stick");
    }

    private static TouchJoystick TakeStick(string name) {
        var stick = (TouchJoystick)GameObject.Find(name).GetComponent(typeof(TouchJoystick));
        stick.enabled = false;
        return stick;
    }

    public void Push(Vector2 move, float turn, bool jump) {
        Set(moveStick, "stickValue", move);
        Set(turnStick, "stickValue", new Vector2(turn, 0));
        Set(turnStick, "tapsInWindow", jump ? 2 : 0);
    }

    public void Steer(Vector3 direction, bool jump) {
        if (hasSticks) {
            float angle = GetHeading(direction) - GetHeading(view.worldAxisZ);
            var move = new Vector2(Mathf.Sin(angle), Mathf.Cos(angle));
            float offCourse = Mathf.Atan2(move.x, move.y) * DegreesPerRadian;
            Push(move, Mathf.Clamp(offCourse / FullTurnAngle, -1, 1), jump);
        } else {
            float yaw = GetHeading(direction) * DegreesPerRadian;
            tapController.yawPivot.eulerDegrees = new Vector3(0, yaw, 0);
            typeof(TapToMoveController).GetField("targetYaw", BindingFlags.Instance | BindingFlags.NonPublic)
                .SetValue(tapController, yaw);
        }
    }

    private static float GetHeading(Vector3 direction) => Mathf.Atan2(direction.x, direction.z);

    private static void Set(TouchJoystick stick, string property, object value) =>
        typeof(TouchJoystick).GetProperty(property).GetSetMethod(true).Invoke(stick, new[] { value });
}
