using System.Collections;
using OrvelEngine;

// Puts wheels on a car of 1000 kg, then accelerates, steers and brakes.
public class Driver : Machine {
    private readonly WheelCollider[] wheels = new WheelCollider[4];

    private IEnumerator Start() {
        for (int i = 0; i < 4; ++i)
            wheels[i] = AddWheel(new Vector3(i % 2 == 0 ? -0.8f : 0.8f, -0.2f, i < 2 ? 1.4f : -1.4f));
        yield return Simulate(2);
        WheelHit hit;
        wheels[0].GetGroundHit(out hit);
        Report("stands at {0:0.00} on {1}, {2:0.0} kN a wheel", transform.position.y, hit.collider.name,
               hit.force / 1000);

        wheels[2].motorTorque = wheels[3].motorTorque = 510;
        yield return Simulate(2);
        Report("reaches {0:0.0} m/s at {1:0} rpm", rigidbody.velocity.z, wheels[0].rpm);

        wheels[2].motorTorque = wheels[3].motorTorque = 0;
        wheels[0].steerAngle = wheels[1].steerAngle = 10;
        yield return Simulate(1);
        Report("turns on a radius of {0:0} m", rigidbody.velocity.length / rigidbody.angularVelocity.y);

        foreach (WheelCollider wheel in wheels) wheel.brakeTorque = 1000;
        yield return Simulate(2);
        Report("brakes to {0:0.0} m/s", rigidbody.velocity.length);

        foreach (WheelCollider wheel in wheels) Physics.IgnoreCollision(wheel, hit.collider);
        yield return Simulate(1);
        Report("drops to {0:0.0}, grounded {1}", transform.position.y, wheels[0].isGrounded);
    }

    private WheelCollider AddWheel(Vector3 position) {
        var holder = new GameObject("Wheel");
        holder.transform.parent = transform;
        holder.transform.localPosition = position;
        var wheel = (WheelCollider)holder.AddComponent(typeof(WheelCollider));
        wheel.radius = 0.4f;
        wheel.mass = 10;
        wheel.suspensionDistance = 0.2f;
        wheel.suspensionSpring = new JointSpring { spring = 30000, damper = 3000 };
        return wheel;
    }
}
