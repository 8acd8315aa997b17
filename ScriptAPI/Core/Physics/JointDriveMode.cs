using System;

namespace OrvelEngine {
    /// <summary>Which of its targets a drive works towards.</summary>
    [Flags]
    public enum JointDriveMode {
        None = 0,
        Position = 1,
        Velocity = 2,
        PositionAndVelocity = 3
    }
}
