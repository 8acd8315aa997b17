using System.Collections;
using System.Collections.Generic;
using OrvelEngine;

// Throws a figure of eleven parts to the ground, and watches its joints.
public class RagDoll : Machine {
    private const float SwingLimit = 50;

    private readonly List<CharacterJoint> joints = new List<CharacterJoint>();
    // Each joint's anchor in the space of its connected body.
    private readonly List<Vector3> sockets = new List<Vector3>();

    private IEnumerator Start() {
        Rigidbody hips = AddLimb(null, Vector3.zero, Vector3.axisY, 12);
        Rigidbody chest = AddLimb(hips, new Vector3(0, 0.4f, 0), Vector3.axisY, 20);
        AddLimb(chest, new Vector3(0, 0.8f, 0), Vector3.axisY, 5);
        foreach (float side in new float[] { -1, 1 }) {
            Rigidbody arm = AddLimb(chest, new Vector3(0.15f * side, 0.7f, 0), Vector3.axisX * side, 2);
            AddLimb(arm, new Vector3(0.55f * side, 0.7f, 0), Vector3.axisX * side, 1);
            Rigidbody thigh = AddLimb(hips, new Vector3(0.12f * side, 0, 0), -Vector3.axisY, 8);
            AddLimb(thigh, new Vector3(0.12f * side, -0.4f, 0), -Vector3.axisY, 4);
        }
        chest.velocity = new Vector3(4, 0, 12);

        // The fall is chaotic, so the test asks for bounds rather than figures.
        float separation = 0, swing = 0, greatestSwing = 0;
        for (int step = 0; step < 350; ++step) {
            yield return new WaitForFixedUpdate();
            swing = 0;
            for (int i = 0; i < joints.Count; ++i) {
                CharacterJoint joint = joints[i];
                Transform limb = joint.transform, parent = joint.connectedBody.transform;
                Vector3 gap = limb.TransformPoint(joint.anchor) - parent.TransformPoint(sockets[i]);
                separation = Mathf.Max(separation, gap.length);
                Vector3 restAxis = parent.TransformDirection(joint.axis);
                swing = Mathf.Max(swing, Vector3.Angle(limb.TransformDirection(joint.axis), restAxis));
            }
            greatestSwing = Mathf.Max(greatestSwing, swing);
        }
        Report("stays together {0}, reaches its limits {1}, ends within them {2}", separation < 0.05f,
               greatestSwing > SwingLimit - 5, swing < SwingLimit + 1);
        Report("lies on the ground {0}, sleeps {1}", hips.position.y > 0 && hips.position.y < 0.5f,
               hips.IsSleeping());
    }

    private Rigidbody AddLimb(Rigidbody parent, Vector3 start, Vector3 direction, float mass) {
        var limb = new GameObject("Limb");
        limb.transform.position = transform.position + start + direction * 0.2f;
        var box = (BoxCollider)limb.AddComponent(typeof(BoxCollider));
        box.size = direction.x != 0 ? new Vector3(0.4f, 0.1f, 0.1f) : new Vector3(0.15f, 0.4f, 0.15f);
        var body = (Rigidbody)limb.AddComponent(typeof(Rigidbody));
        body.mass = mass;
        if (!parent) return body;

        var joint = (CharacterJoint)limb.AddComponent(typeof(CharacterJoint));
        joint.connectedBody = parent;
        joint.anchor = direction * -0.2f;
        joint.axis = direction;
        joint.swingAxis = Vector3.axisZ;
        joint.swing1Limit = new SoftJointLimit { limit = SwingLimit };
        joint.swing2Limit = new SoftJointLimit { limit = SwingLimit / 2 };
        joints.Add(joint);
        sockets.Add(parent.transform.InverseTransformPoint(transform.position + start));
        return body;
    }
}
