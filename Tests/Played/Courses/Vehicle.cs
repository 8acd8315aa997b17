using System.Collections.Generic;
using OrvelEngine;

// A body on four to six wheels, and what it carries or draws.
class Vehicle {
    public readonly Rigidbody body;
    public readonly Vector3 size;
    // Of the body's lower side above the ground.
    public readonly float clearance;
    public string load = "";
    // What hangs on the vehicle, where it belongs in the vehicle's space.
    public Transform attached;
    public Vector3 attachedPlace;
    public Rigidbody trailer;

    private readonly Dice dice;
    private readonly Course course;
    private readonly List<WheelCollider> wheels = new List<WheelCollider>();
    private readonly List<WheelCollider> trailerWheels = new List<WheelCollider>();
    private readonly float radius, travel, sag, stiffness, grip;
    private Vector3 hitch;
    private Transform turret;

    public Vehicle(Dice dice, Course course, Vector3 at) {
        this.dice = dice;
        this.course = course;
        float unit = course.unit;
        size = new Vector3(dice.Next(1.4f, 2), dice.Next(0.4f, 1), dice.Next(3, 5)) * unit;
        clearance = dice.Next(0.35f, 0.5f) * unit;
        radius = dice.Next(0.3f, 0.5f) * unit;
        travel = dice.Next(0.1f, 0.3f) * unit;
        sag = dice.Next(0.3f, 0.7f) * travel;
        stiffness = dice.Next(0.3f, 0.8f);
        grip = dice.Next(1, 1.5f);
        float mass = dice.Next(100, 1500) * Mathf.Pow(unit / course.site.scale, 3);
        body = MakeBody("Car", at + Vector3.axisY * (clearance + size.y / 2), size, mass);
        int axles = dice.Pick(2, 2, 3);
        for (int i = 0; i < 2 * axles; ++i) {
            float along = 0.38f - 0.76f * (i / 2) / (axles - 1);
            wheels.Add(AddWheel(body, size, along * size.z, i % 2, 2 * axles));
        }
        body.centerOfMass = Vector3.negativeAxisY * size.y * dice.Next(0.1f, 0.5f);
    }

    private Rigidbody MakeBody(string name, Vector3 center, Vector3 size, float mass) {
        var made = (Rigidbody)course.AddBox(name, center, size).AddComponent(typeof(Rigidbody));
        made.mass = mass;
        return made;
    }

    // Everything follows from the weight, so that vehicles of all sizes drive alike.
    private WheelCollider AddWheel(Rigidbody on, Vector3 size, float along, int side, int count) {
        var made = new GameObject("Wheel");
        made.transform.parent = on.transform;
        made.transform.localRotation = Quaternion.identity;
        float height = radius + travel - sag - clearance - size.y / 2;
        made.transform.localPosition = new Vector3((side - 0.5f) * size.x, height, along);
        var wheel = (WheelCollider)made.AddComponent(typeof(WheelCollider));
        float weight = on.mass * course.gravity / count, pace = Mathf.Sqrt(course.gravity * course.unit);
        wheel.radius = radius;
        wheel.suspensionDistance = travel;
        wheel.mass = on.mass / 50;
        var spring = new JointSpring();
        spring.spring = weight / sag;
        spring.damper = 2 * stiffness * Mathf.Sqrt(spring.spring * on.mass / count);
        wheel.suspensionSpring = spring;
        var curve = new WheelFrictionCurve();
        curve.extremumSlip = 0.3f * pace;
        curve.extremumValue = grip * weight;
        curve.asymptoteSlip = pace;
        curve.asymptoteValue = 0.8f * grip * weight;
        curve.stiffnessFactor = 1;
        wheel.forwardFriction = wheel.sidewaysFriction = curve;
        return wheel;
    }

    // Forces are shares of the weight, steering is in degrees.
    public void Drive(float push, float brake, float steering) {
        for (int i = 0; i < wheels.Count; ++i) {
            float weight = body.mass * course.gravity / wheels.Count;
            wheels[i].motorTorque = push * weight * radius;
            wheels[i].brakeTorque = brake * weight * radius;
            if (i < 2) wheels[i].steerAngle = steering;
        }
        foreach (WheelCollider wheel in trailerWheels)
            wheel.brakeTorque = brake * trailer.mass * course.gravity / 2 * radius;
        if (turret)
            turret.localRotation = Quaternion.Euler(0, turret.localEulerDegrees.y + 30 * Time.deltaTime, 0);
    }

    public float wheelbase => 0.76f * size.z;
    public float GetPartedHitch() => trailer
                                         ? Vector3.Distance(trailer.transform.TransformPoint(hitch),
                                                            body.transform.TransformPoint(0, 0,
                                                                                          -0.55f * size.z))
                                         : 0;

    private GameObject AddChild(string name, Vector3 at, Vector3 size) {
        var made = new GameObject(name);
        made.transform.parent = body.transform;
        made.transform.localPosition = at;
        made.transform.localRotation = Quaternion.identity;
        ((BoxCollider)made.AddComponent(typeof(BoxCollider))).size = size;
        attached = made.transform;
        attachedPlace = at;
        return made;
    }

    public void AddLoad() {
        float unit = course.unit;
        Vector3 center = body.centerOfMass;
        float top = size.y / 2;
        load = dice.Pick("", "", "", "driver", "turret", "kinematic turret", "turret on a hinge", "trailer",
                           "fixed crate");
        if (load == "driver") {
            // He may sit in the car or on it.
            var seat = new Vector3(dice.Next(-0.3f, 0.3f) * size.x, top + dice.Next(-0.3f, 0.45f) * unit,
                                   dice.Next(-0.3f, 0.3f) * size.z);
            GameObject driver = AddChild("Driver", seat, new Vector3(0.4f, 0.8f, 0.4f) * unit);
            ((Rigidbody)driver.AddComponent(typeof(Rigidbody))).isKinematic = true;
        } else if (load == "turret" || load == "kinematic turret") {
            turret = AddChild("Turret", Vector3.axisY * (top + 0.25f * unit),
                              new Vector3(0.8f, 0.45f, 1.6f) * unit)
                         .transform;
            if (load != "turret")
                ((Rigidbody)turret.gameObject.AddComponent(typeof(Rigidbody))).isKinematic = true;
        } else if (load == "turret on a hinge" || load == "fixed crate") {
            var at = Vector3.axisY * (top + 0.25f * unit);
            Rigidbody loose = MakeBody("Load", course.ToLocal(body.transform.TransformPoint(at)),
                                       new Vector3(0.8f, 0.45f, 1.2f) * unit, 0.1f * body.mass);
            attached = loose.transform;
            attachedPlace = at;
            if (load == "fixed crate") {
                ((FixedJoint)loose.gameObject.AddComponent(typeof(FixedJoint))).connectedBody = body;
            } else {
                var hinge = (HingeJoint)loose.gameObject.AddComponent(typeof(HingeJoint));
                hinge.connectedBody = body;
                hinge.anchor = Vector3.zero;
                hinge.axis = Vector3.axisY;
                var motor = hinge.motor;
                motor.targetVelocity = 30;
                motor.force = body.mass * course.gravity * unit;
                hinge.motor = motor;
                hinge.useMotor = true;
            }
        } else if (load == "trailer") {
            AddTrailer();
        }
        body.centerOfMass = center;
    }

    private void AddTrailer() {
        var trailerSize = new Vector3(size.x, 0.5f * course.unit, 0.7f * size.z);
        Vector3 at = course.ToLocal(body.transform.TransformPoint(0, 0, -1.2f * size.z));
        at.y = clearance + trailerSize.y / 2;
        trailer = MakeBody("Trailer", at, trailerSize, dice.Next(0.1f, 0.7f) * body.mass);
        for (int side = 0; side < 2; ++side)
            trailerWheels.Add(AddWheel(trailer, trailerSize, -0.05f * trailerSize.z, side, 2));
        trailer.centerOfMass = Vector3.negativeAxisY * trailerSize.y / 4;
        hitch = trailer.transform.InverseTransformPoint(body.transform.TransformPoint(0, 0, -0.55f * size.z));
        var joint = (CharacterJoint)trailer.gameObject.AddComponent(typeof(CharacterJoint));
        joint.connectedBody = body;
        joint.anchor = hitch;
        joint.axis = Vector3.axisY;
        joint.swingAxis = Vector3.axisX;
        var limit = new SoftJointLimit();
        limit.limit = 80;
        joint.highTwistLimit = limit;
        limit.limit = -80;
        joint.lowTwistLimit = limit;
        limit.limit = 30;
        joint.swing1Limit = joint.swing2Limit = limit;
    }
}
