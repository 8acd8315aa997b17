using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Draws the game object.</summary>
    public class Renderer : Component {
        /// <summary>Static batches are drawn with this transform in place of the object's own.</summary>
        public extern Transform staticBatchRootTransform {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int staticBatchIndex { [MethodImpl(InternalCall)] get; }
        /// <summary>The sub-mesh that the first material draws.</summary>
        public extern int subsetIndex { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public int GetSubsetIndex(int index) => INTERNAL_CALL_GetSubsetIndex(this, index);
        public void SetSubsetIndex(int index, int subsetIndex) =>
            INTERNAL_CALL_SetSubsetIndex(this, index, subsetIndex);

        public extern Matrix4x4 worldToLocalMatrix { [MethodImpl(InternalCall)] get; }
        public extern Matrix4x4 localToWorldMatrix { [MethodImpl(InternalCall)] get; }
        public extern bool enabled { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool castShadows { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool receiveShadows { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// This renderer's own material. Reading it makes a copy of a shared one. A clone of the game object shows the
        /// original's, with all its changes, until the clone's is read.
        /// </summary>
        public extern Material material { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Material sharedMaterial {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Material[] sharedMaterials {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Material[] materials { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The bounding box in world space.</summary>
        public extern Bounds bounds { [MethodImpl(InternalCall)] get; }
        /// <summary>The index into LightmapSettings.lightmaps, or -1 for none.</summary>
        public extern int lightmapIndex { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The lightmap's scale in x and y, and its offset in z and w.</summary>
        public extern Vector4 lightmapTilingOffset {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool isVisible { [MethodImpl(InternalCall)] get; }
        /// <summary>Draws a sub-mesh immediately with the current material pass.</summary>
        public void Render(int subset) => INTERNAL_CALL_Render(this, subset);

        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetSubsetIndex(Renderer self, int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetSubsetIndex(Renderer self, int index, int subsetIndex);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Render(Renderer self, int subset);
    }
}
