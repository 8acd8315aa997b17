namespace OrvelEngine {
    /// <summary>
    /// A texture with all tree prototypes side by side, as seen from one camera's direction. It is redrawn
    /// when the camera turns. Needs render textures and vertex programs, so this device never uses it.
    /// </summary>
    internal sealed class TreeBillboardAtlas {
        private const int height = 256;
        private const int maxWidth = 2048;
        private const float MinTurnDegrees = 0.1f;
        private const int DepthBits = 16;
        private const string CutoffFactor = "_CutoffFactor";

        private readonly TreeDatabase database;
        private readonly Camera camera;
        private readonly Rect[] prototypeRects;
        private float lastPitch = float.PositiveInfinity;
        private float lastYaw = float.PositiveInfinity;

        public RenderTexture texture { get; }
        public bool supported { get; }

        public static bool isSupportedByDevice =>
            SystemInfo.supportsRenderTextures && SystemInfo.supportsVertexPrograms;

        public TreeBillboardAtlas(TreeDatabase database) {
            supported = isSupportedByDevice;
            if (!supported)
                return;
            this.database = database;
            float[] aspects = System.Array.ConvertAll(database.prototypes, prototype => prototype.aspect);
            int width = Mathf.Min(maxWidth, Mathf.ClosestPowerOfTwo(Mathf.RoundAsInt(TotalWidth(aspects))));
            prototypeRects = LayOut(aspects, width);

            texture = new RenderTexture(width, height, DepthBits) {
                name = "Tree billboards",
                isPowerOfTwo = true,
                useMipMap = true,
                mipMapBias = -1,
                hideFlags = HideFlags.EngineOwned
            };
            var holder =
                new GameObject("Camera of the tree billboards") { hideFlags = HideFlags.EngineOwned };
            camera = (Camera)holder.AddComponent(typeof(Camera));
            camera.targetTexture = texture;
            camera.clearFlags = CameraClearFlags.SolidColor;
            camera.backgroundColor = new Color(0.2f, 0.2f, 0.2f, 0);
            camera.orthographic = true;
            camera.cullingMask = 0;
            camera.enabled = false;
        }

        public void Cleanup() {
            if (camera)
                Object.DestroyImmediate(camera.gameObject);
            Object.DestroyImmediate(texture);
        }

        private static float TotalWidth(float[] aspects) {
            float total = 0;
            foreach (float aspect in aspects)
                total += height * aspect + 1;
            return total;
        }

        /// <summary>
        /// Gives each prototype a share of the width in proportion to its aspect, with a one-texel margin on
        /// both sides.
        /// </summary>
        internal static Rect[] LayOut(float[] aspects, int textureWidth) {
            float total = TotalWidth(aspects);
            float texel = 1f / textureWidth;
            float x = 0;
            return System.Array.ConvertAll(aspects, aspect => {
                float width = height * aspect / total;
                var cell = new Rect(x + texel, 0, width - texel - texel, 1);
                x += width;
                return cell;
            });
        }

        public Rect GetPrototypeRect(int index) => prototypeRects[index];

        public void Update(Camera viewer, Light[] lights) {
            Vector3 angles = viewer.transform.eulerDegrees;
            if (texture.IsCreated() && !HasTurned(lastPitch, angles.x) && !HasTurned(lastYaw, angles.y))
                return;
            lastPitch = angles.x;
            lastYaw = angles.y;

            Camera before = Camera.current;
            camera.transform.eulerDegrees = new Vector3(angles.x, angles.y, 0);
            camera.rect = new Rect(0, 0, 1, 1);
            camera.clearFlags = CameraClearFlags.SolidColor;
            camera.RenderDontRestore();
            for (int i = 0; i < prototypeRects.Length; ++i)
                RenderPrototype(lights, prototypeRects[i], database.prototypes[i]);
            Camera.SetupCurrent(before);
        }

        private static bool HasTurned(float last, float angle) =>
            float.IsInfinity(last) || Mathf.Abs(Mathf.AngleDifference(last, angle)) >= MinTurnDegrees;

        private void RenderPrototype(Light[] lights, Rect cell, TreeDatabase.Prototype prototype) {
            if (prototype.billboardMaterials == null)
                return;
            // Looks at the middle of the tree, which stands at the world's origin.
            camera.transform.position = new Vector3(0, prototype.height * 0.5f, 0);
            camera.transform.Translate(0, 0, -2 * (prototype.height + prototype.width));
            camera.clearFlags = CameraClearFlags.Nothing;
            camera.rect = cell;
            camera.aspect = prototype.aspect;
            camera.orthographicSize = prototype.height * 0.5f;
            camera.RenderDontRestore();

            Graphics.SetupVertexLights(lights);
            for (int i = 0; i < prototype.billboardMaterials.Length; ++i) {
                Material material = prototype.billboardMaterials[i];
                material.color = prototype.colors[i];
                material.SetFloat(CutoffFactor, prototype.cutoffFactors[i]);
                material.SetMatrix(TreeRenderer.WindMatrix, Matrix4x4.identity);
                for (int pass = 0; pass < material.passCount; ++pass) {
                    material.SetPass(pass);
                    Graphics.DrawMeshNow(prototype.mesh, Vector3.zero, Quaternion.identity, i);
                }
            }
        }
    }
}
