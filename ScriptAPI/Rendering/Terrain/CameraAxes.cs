namespace OrvelEngine {
    /// <summary>The axes of billboards that face a camera and stay as upright as its view allows.</summary>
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
