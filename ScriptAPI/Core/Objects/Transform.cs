using System.Collections;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The position, rotation and scale of a game object, and its place in the hierarchy. Enumerating a transform
    /// yields its children.
    /// </summary>
    public class Transform : Component, IEnumerable {
        public extern Vector3 position { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 localPosition {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Quaternion rotation { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Quaternion localRotation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>
        /// A negative scale mirrors what is seen, but puts colliders and lights in the wrong place: turn a figure round
        /// by its rotation.
        /// </summary>
        public extern Vector3 localScale { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 lossyScale { [MethodImpl(InternalCall)] get; }
        public extern Matrix4x4 worldToLocalMatrix { [MethodImpl(InternalCall)] get; }
        public extern Matrix4x4 localToWorldMatrix { [MethodImpl(InternalCall)] get; }
        public extern Transform parent { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Transform root { [MethodImpl(InternalCall)] get; }
        public extern int childCount { [MethodImpl(InternalCall)] get; }

        public Vector3 eulerDegrees {
            get { return rotation.eulerDegrees; }
            set { rotation = Quaternion.Euler(value); }
        }
        public Vector3 localEulerDegrees {
            get { return localRotation.eulerDegrees; }
            set { localRotation = Quaternion.Euler(value); }
        }

        /// <summary>
        /// This transform's axes in world space: to the right, up and forward. Setting one rotates the transform.
        /// </summary>
        public Vector3 worldAxisX {
            get { return rotation * Vector3.axisX; }
            set { rotation = Quaternion.FromToRotation(Vector3.axisX, value); }
        }
        public Vector3 worldAxisY {
            get { return rotation * Vector3.axisY; }
            set { rotation = Quaternion.FromToRotation(Vector3.axisY, value); }
        }
        public Vector3 worldAxisZ {
            get { return rotation * Vector3.axisZ; }
            set { rotation = Quaternion.LookRotation(value); }
        }

        public void Translate(Vector3 translation) => Translate(translation, RotationFrame.Self);
        public void Translate(Vector3 translation, RotationFrame relativeTo) {
            position += relativeTo == RotationFrame.World ? translation : TransformDirection(translation);
        }
        public void Translate(float x, float y, float z) => Translate(x, y, z, RotationFrame.Self);
        public void Translate(float x, float y, float z, RotationFrame relativeTo) =>
            Translate(new Vector3(x, y, z), relativeTo);

        /// <summary>Translates along another transform's axes, or the world's if that is null.</summary>
        public void Translate(Vector3 translation, Transform relativeTo) {
            position += relativeTo ? relativeTo.TransformDirection(translation) : translation;
        }
        public void Translate(float x, float y, float z, Transform relativeTo) =>
            Translate(new Vector3(x, y, z), relativeTo);

        /// <summary>Rotates by Euler angles in degrees, about its own axes unless the world's are chosen.</summary>
        public void Rotate(Vector3 eulerAngles) => Rotate(eulerAngles, RotationFrame.Self);
        public void Rotate(Vector3 eulerAngles, RotationFrame relativeTo) =>
            Rotate(eulerAngles.x, eulerAngles.y, eulerAngles.z, relativeTo);
        public void Rotate(float xAngle, float yAngle, float zAngle) =>
            Rotate(xAngle, yAngle, zAngle, RotationFrame.Self);
        public void Rotate(float xAngle, float yAngle, float zAngle, RotationFrame relativeTo) {
            if (relativeTo == RotationFrame.Self)
                INTERNAL_CALL_RotateLocally(this, xAngle, yAngle, zAngle);
            else
                rotation *= Quaternion.Inverse(rotation) * Quaternion.Euler(xAngle, yAngle, zAngle) * rotation;
        }

        public void Rotate(Vector3 axis, float angle) => Rotate(axis, angle, RotationFrame.Self);
        public void Rotate(Vector3 axis, float angle, RotationFrame relativeTo) =>
            RotateAround(relativeTo == RotationFrame.Self ? TransformDirection(axis) : axis,
                         Angles.ToRadians(angle));

        /// <summary>Rotates the transform around a point and a world axis, by an angle in degrees.</summary>
        public void RotateAround(Vector3 point, Vector3 axis, float angle) {
            position = point + Quaternion.AngleAxis(angle, axis) * (position - point);
            RotateAround(axis, Angles.ToRadians(angle));
        }

        /// <summary>Rotates the transform in place about a world axis, by an angle in radians.</summary>
        public void RotateAround(Vector3 axis, float angle) =>
            INTERNAL_CALL_RotateAround(this, ref axis, angle);

        /// <summary>
        /// Rotates the transform in place about an axis in its parent's space, by an angle in radians.
        /// </summary>
        public void RotateAroundLocal(Vector3 axis, float angle) =>
            INTERNAL_CALL_RotateAroundLocal(this, ref axis, angle);

        public void LookAt(Transform target) => LookAt(target, Vector3.axisY);
        public void LookAt(Transform target, Vector3 worldUp) {
            if (target)
                LookAt(target.position, worldUp);
        }
        public void LookAt(Vector3 worldPosition) => LookAt(worldPosition, Vector3.axisY);
        public void LookAt(Vector3 worldPosition, Vector3 worldUp) =>
            INTERNAL_CALL_LookAt(this, ref worldPosition, ref worldUp);

        public Vector3 TransformDirection(Vector3 direction) =>
            INTERNAL_CALL_TransformDirection(this, ref direction);
        public Vector3 TransformDirection(float x, float y, float z) =>
            TransformDirection(new Vector3(x, y, z));
        public Vector3 InverseTransformDirection(Vector3 direction) =>
            INTERNAL_CALL_InverseTransformDirection(this, ref direction);
        public Vector3 InverseTransformDirection(float x, float y, float z) =>
            InverseTransformDirection(new Vector3(x, y, z));
        public Vector3 TransformPoint(Vector3 position) => INTERNAL_CALL_TransformPoint(this, ref position);
        public Vector3 TransformPoint(float x, float y, float z) => TransformPoint(new Vector3(x, y, z));
        public Vector3 InverseTransformPoint(Vector3 position) =>
            INTERNAL_CALL_InverseTransformPoint(this, ref position);
        public Vector3 InverseTransformPoint(float x, float y, float z) =>
            InverseTransformPoint(new Vector3(x, y, z));

        public Transform Find(string name) => INTERNAL_CALL_Find(this, name);
        public Transform FindChild(string name) => Find(name);
        public Transform GetChild(int index) => INTERNAL_CALL_GetChild(this, index);
        public int GetChildCount() => INTERNAL_CALL_GetChildCount(this);
        public bool IsChildOf(Transform parent) => INTERNAL_CALL_IsChildOf(this, parent);
        public void DetachChildren() => INTERNAL_CALL_DetachChildren(this);
        public IEnumerator GetEnumerator() => new TransformChildEnumerator(this);

        // Reads the transform at every step, so children may be added and removed during the loop.
        private sealed class TransformChildEnumerator : IEnumerator {
            private readonly Transform outer;
            private int currentIndex = -1;

            public TransformChildEnumerator(Transform outer) { this.outer = outer; }
            public object Current => outer.GetChild(currentIndex);
            public bool MoveNext() {
                int count = outer.childCount;
                return ++currentIndex < count;
            }
            public void Reset() { currentIndex = -1; }
        }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RotateLocally(Transform self, float x, float y, float z);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RotateAround(Transform self, ref Vector3 axis, float angle);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RotateAroundLocal(
            Transform self, ref Vector3 axis, float angle);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LookAt(Transform self, ref Vector3 worldPosition,
                                                        ref Vector3 worldUp);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_TransformDirection(Transform self, ref Vector3 direction);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_InverseTransformDirection(
            Transform self, ref Vector3 direction);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_TransformPoint(Transform self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_InverseTransformPoint(
            Transform self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Transform INTERNAL_CALL_Find(Transform self, string name);
        [MethodImpl(InternalCall)]
        private static extern Transform INTERNAL_CALL_GetChild(Transform self, int index);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetChildCount(Transform self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsChildOf(Transform self, Transform parent);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DetachChildren(Transform self);
    }
}
