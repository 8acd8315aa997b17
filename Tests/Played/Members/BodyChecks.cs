using System;
using System.Collections;
using OrvelEngine;

// The rigidbody's methods, on weightless cubes of two kilograms that are turned to face along x.
public class BodyChecks : Checks
{
    private float nextHeight = 100;

    private Rigidbody MakeBody()
    {
        GameObject cube = new GameObject("Cube", typeof(BoxCollider));
        cube.transform.position = Vector3.axisY * (nextHeight += 10);
        cube.transform.eulerDegrees = new Vector3(0, 90, 0);
        Rigidbody body = (Rigidbody)cube.AddComponent(typeof(Rigidbody));
        body.useGravity = false;
        body.angularDrag = 0;
        body.SetDensity(2);
        return body;
    }

    private IEnumerator Push(string what, Action<Rigidbody> push, Vector3 velocity, Vector3 angularVelocity)
    {
        Rigidbody body = MakeBody();
        push(body);
        yield return new WaitForFixedUpdate();
        Expect("velocity after " + what, body.velocity, velocity);
        Expect("angular velocity after " + what, body.angularVelocity, angularVelocity);
    }

    private IEnumerator Start()
    {
        Rigidbody body = MakeBody();
        Vector3 centre = body.position;
        Expect("mass", body.mass, 2f);
        Expect("inertiaTensor", body.inertiaTensor, Vector3.one / 3);
        Expect("worldCenterOfMass", body.worldCenterOfMass, centre);
        Expect("attachedRigidbody", body.collider.attachedRigidbody, body);
        Expect("the body's closest point", body.ClosestPointOnBounds(centre + Vector3.axisX * 3), centre + Vector3.axisX / 2);
        Expect("the collider's closest point", body.collider.ClosestPointOnBounds(centre + Vector3.one), centre + Vector3.one / 2);
        body.angularVelocity = Vector3.axisY;
        Expect("GetPointVelocity", body.GetPointVelocity(centre + Vector3.axisZ), Vector3.axisX);
        Expect("GetRelativePointVelocity", body.GetRelativePointVelocity(Vector3.axisZ), -Vector3.axisZ);

        const ForceMode Impulse = ForceMode.Impulse;
        Vector3 x = Vector3.axisX, y = Vector3.axisY, z = Vector3.axisZ, none = Vector3.zero;
        StartCoroutine(Push("AddRelativeForce", b => b.AddRelativeForce(z * 2, Impulse), x, none));
        StartCoroutine(Push("AddTorque", b => b.AddTorque(z, Impulse), none, z * 3));
        StartCoroutine(Push("AddRelativeTorque", b => b.AddRelativeTorque(z, Impulse), none, x * 3));
        StartCoroutine(Push("AddForceAtPosition", b => b.AddForceAtPosition(x, b.position + z, Impulse), x / 2, y * 3));
        Rigidbody turned = MakeBody();
        turned.isKinematic = true;
        turned.MoveRotation(Quaternion.identity);
        yield return StartCoroutine(
            Push("AddExplosionForce", b => b.AddExplosionForce(4, b.position - x * 5.5f, 10, 0, Impulse), x, none));
        Expect("MoveRotation", turned.rotation, Quaternion.identity);
        Finish();
    }
}
