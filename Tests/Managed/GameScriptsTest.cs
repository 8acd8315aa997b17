using OrvelEngine;

static class GameScriptsTest {
    static void ExpectTime(string text, float secondsLeft) =>
        Check.Equal(text, LevelTimerAndFinish.FormatSecondsLeft(secondsLeft), secondsLeft + " seconds");

    public static void TimeIsToldInMinutesAndSeconds() {
        ExpectTime("2:05", 125);
        ExpectTime("1:00", 60);
        ExpectTime("59", 59.9f);
        ExpectTime("09", 9);
        ExpectTime("00", 0);
        ExpectTime("", -1);
    }

    static void ExpectStick(float plain, float rescaled, float value) {
        Check.Near(plain, TouchJoystick.ApplyDeadZone(value, 0.2f, false), value + " as it is");
        Check.Near(rescaled, TouchJoystick.ApplyDeadZone(value, 0.2f, true), value + " rescaled");
    }

    public static void SticksRestWithinTheirDeadZone() {
        ExpectStick(0.6f, 0.5f, 0.6f);
        ExpectStick(-0.6f, -0.5f, -0.6f);
        ExpectStick(-1, -1, -1);
        ExpectStick(0, 0, 0.1f);
        ExpectStick(0.2f, 0, 0.2f);
    }

    public static void StepsGoWithTheSpeed() {
        Check.Near(0.25f, CharacterAnimationDriver.GetPace(0, 6), "standing");
        Check.Near(0.625f, CharacterAnimationDriver.GetPace(3, 6), "at half the speed");
        Check.Near(1, CharacterAnimationDriver.GetPace(9, 6), "faster than at full speed");
        Check.Near(0.625f, CharacterAnimationDriver.GetPace(5, 0.5f), "with a full speed below 1");
    }

    public static void FingersTurnByAngles() {
        var right = new Vector2(100, 0);
        Check.Near(0, TapToMoveController.GetAngle(right, new Vector2(30, 0)), "apart");
        Check.Near(45, TapToMoveController.GetAngle(right, new Vector2(50, 50)), "an eighth of a turn");
        Check.Near(180, TapToMoveController.GetAngle(right, new Vector2(-20, 0)), "half a turn");
        Check.Near(0, TapToMoveController.GetAngle(right, Vector2.zero), "upon each other");
    }
}
