using System.Collections;
using OrvelEngine;

// Sets the motor, limits and spring of a hinge.
public class Doorman : Machine {
    private IEnumerator Start() {
        HingeJoint hinge = hingeJoint;
        hinge.motor = new JointMotor { targetVelocity = 90, force = 100 };
        hinge.useMotor = true;
        yield return Simulate(0.5f);
        Report("opens to {0:0} at {1:0}", hinge.angle, hinge.velocity);

        // The ends are in the wrong order, and take their bounce along.
        hinge.useMotor = false;
        hinge.limits = new JointLimits { min = 80, minBounce = 0.5f, max = -30 };
        hinge.useLimits = true;
        yield return Simulate(1);
        Report("bounces back at {0:0}", hinge.velocity);

        hinge.spring = new JointSpring { spring = 100, damper = 10, targetPosition = -20 };
        hinge.useSpring = true;
        yield return Simulate(2);
        Report("closes to {0:0}", hinge.angle);
    }
}
