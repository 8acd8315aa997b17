using System.Collections;
using OrvelEngine;

// Drives a configurable joint to a position and a rotation, and against its limit.
public class Robot : Machine {
    private IEnumerator Start() {
        var joint = (ConfigurableJoint)GetComponent(typeof(ConfigurableJoint));
        var drive = new JointDrive {
            mode = JointDriveMode.PositionAndVelocity,
            positionSpring = 100, positionDamper = 20, maximumForce = 1000
        };
        joint.xDrive = joint.slerpDrive = drive;
        joint.rotationDriveMode = RotationDriveMode.Slerp;
        joint.targetPosition = Vector3.axisX;
        joint.targetRotation = Quaternion.Euler(40, 120, 30);
        float start = transform.position.x;
        yield return Simulate(2);
        Report("moves by {0:0.0}, {1:0} degrees off its target", transform.position.x - start,
               GetAngle(transform.rotation, joint.targetRotation));

        drive.mode = JointDriveMode.Velocity;
        joint.xDrive = drive;
        joint.targetVelocity = Vector3.axisX * -2;
        yield return Simulate(2);
        Report("stops at {0:0.0}", transform.position.x - start);
    }
}
