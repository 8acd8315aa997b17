namespace OrvelEngine {
    /// <summary>How pictures that always face a camera must lie: upright as far as its view allows.</summary>
    internal struct CameraAxes {
        public readonly Vector3 right;
        public readonly Vector3 up;

        public CameraAxes(Transform camera) {
            Vector3 upInView = camera.InverseTransformDirection(Vector3.axisY);
            upInView.z = 0;
            up = camera.TransformDirection(upInView).normalizedCopy;
            right = Vector3.Cross(-camera.worldAxisZ, up).normalizedCopy;
        }
    }
}
