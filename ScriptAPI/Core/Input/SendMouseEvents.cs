namespace OrvelEngine {
    /// <summary>
    /// Sends the OnMouse messages to the GUI element and the collider under the mouse. On the device, a
    /// finger acts as the mouse.
    /// </summary>
    public class SendMouseEvents {
        private struct MouseOverPair {
            public GameObject target;
            public Camera camera;

            public MouseOverPair(GameObject target, Camera camera) {
                this.target = target;
                this.camera = camera;
            }

            // Any handler may destroy the target or the camera, so each message checks for itself.
            public void SendMessage(string name) {
                if (IsValid(this))
                    target.SendMessage(name, null, SendMessageOptions.ReceiverOptional);
            }

            public static bool IsValid(MouseOverPair pair) => pair.target && pair.camera;
            public static bool operator ==(MouseOverPair a, MouseOverPair b) =>
                a.target == b.target && a.camera == b.camera;
            public static bool operator !=(MouseOverPair a, MouseOverPair b) => !(a == b);
            public override bool Equals(object other) => other is MouseOverPair that && this == that;
            public override int GetHashCode() => target ? target.GetHashCode() : 0;
        }

        private const int GUISlot = 0;
        private const int SceneSlot = 1;
        private const int IgnoredLayer = 1 << 2;

        private static readonly MouseOverPair[] lastHit = new MouseOverPair[2];
        private static readonly MouseOverPair[] mouseDownHit = new MouseOverPair[2];

        /// <summary>Called once per frame, after the GUI has had its chance to consume the input.</summary>
        public static void DispatchMouseEvents() {
            var current = new MouseOverPair[2];
            // With two fingers the mouse is between them, where nobody touches anything.
            if (!GUIUtility.mouseConsumed && !Input.GetMouseButton(1))
                FindUnderMouse(current);

            bool pressed = Input.GetMouseButtonDown(0);
            bool held = Input.GetMouseButton(0);
            for (int slot = 0; slot < current.Length; ++slot) {
                // A finger may be lifted in the frame in which the next one comes down.
                if (pressed)
                    SendPress(ref mouseDownHit[slot], new MouseOverPair());
                SendPress(ref mouseDownHit[slot], pressed ? current[slot]
                                                  : held  ? mouseDownHit[slot]
                                                          : new MouseOverPair());
                SendHover(ref lastHit[slot], current[slot]);
            }
        }

        // Later cameras draw over earlier ones, so their hits take precedence.
        private static void FindUnderMouse(MouseOverPair[] current) {
            Vector3 mouse = Input.mousePosition;
            foreach (Camera camera in Camera.allCameras) {
                if (!camera.pixelRect.Contains(mouse))
                    continue;

                var layer = (GUILayer)camera.GetComponent(typeof(GUILayer));
                GUIElement element = layer ? layer.HitTest(mouse) : null;
                if (element)
                    current[GUISlot] = new MouseOverPair(element.gameObject, camera);

                RaycastHit hit;
                if (Physics.Raycast(camera.ScreenPointToRay(mouse), out hit, camera.farClipPlane,
                                    camera.cullingMask & ~IgnoredLayer))
                    current[SceneSlot] = new MouseOverPair(hit.transform.gameObject, camera);
                else if (CoversWhatIsBehind(camera))
                    current[SceneSlot] = new MouseOverPair();
            }
        }

        private static bool CoversWhatIsBehind(Camera camera) =>
            camera.clearFlags == CameraClearFlags.Skybox || camera.clearFlags == CameraClearFlags.SolidColor;

        private static void SendPress(ref MouseOverPair held, MouseOverPair next) {
            if (next == held) {
                next.SendMessage("OnMouseDrag");
            } else {
                held.SendMessage("OnMouseUp");
                next.SendMessage("OnMouseDown");
                next.SendMessage("OnMouseDrag");
            }
            held = next;
        }

        private static void SendHover(ref MouseOverPair last, MouseOverPair next) {
            if (next == last) {
                next.SendMessage("OnMouseOver");
            } else {
                last.SendMessage("OnMouseExit");
                next.SendMessage("OnMouseEnter");
                next.SendMessage("OnMouseOver");
            }
            last = next;
        }
    }
}
