using System.Collections;
using OrvelEngine;

// A ball of 2 kg that a constant force carries, and pushes along its own z axis.
public class Rocket : Machine {
    private IEnumerator Start() {
        yield return Simulate(0.1f);
        rigidbody.velocity = Vector3.zero;
        constantForce.relativeTorque = new Vector3(0, 0, 0.4f);
        yield return Simulate(1);
        Report("flies at {0:0.0}, spins at {1:0.0}", rigidbody.velocity.x, rigidbody.angularVelocity.x);

        constantForce.enabled = false;
        yield return Simulate(1);
        Report("coasts at {0:0.0}, falls at {1:0.0}", rigidbody.velocity.x, -rigidbody.velocity.y);
    }
}
