using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A terrain's heights, textures, trees and details. Arrays are indexed by y first, then x.
    /// </summary>
    public class TerrainData : Object {
        [MethodImpl(InternalCall)]
        public extern TerrainData();

        /// <summary>In samples.</summary>
        public extern int heightmapWidth { [MethodImpl(InternalCall)] get; }
        public extern int heightmapHeight { [MethodImpl(InternalCall)] get; }
        public extern int heightmapResolution {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The size of one sample in the world.</summary>
        public extern Vector3 heightmapScale { [MethodImpl(InternalCall)] get; }
        public extern Vector3 size { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Texture2D lightmap { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The coarsest level of detail; 0 is the finest.</summary>
        public extern int mipLevels { [MethodImpl(InternalCall)] get; }
        /// <summary>Vertices along one side of a patch.</summary>
        public extern int heightmapPatchSize { [MethodImpl(InternalCall)] get; }

        public extern Texture plantAtlasTexture { [MethodImpl(InternalCall)] get; }
        public extern float wavingGrassStrength {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float wavingGrassAmount {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float wavingGrassSpeed {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int detailWidth { [MethodImpl(InternalCall)] get; }
        public extern int detailHeight { [MethodImpl(InternalCall)] get; }
        public extern int detailResolution { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Patches of details along one side.</summary>
        public extern int patchCount { [MethodImpl(InternalCall)] get; }
        public extern DetailPrototype[] detailPrototypes {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern TreeInstance[] treeInstances {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern TreePrototype[] treePrototypes {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        internal extern int treeCount { [MethodImpl(InternalCall)] get; }
        /// <summary>Grows with every change of the tree instances.</summary>
        internal extern int treeRevision { [MethodImpl(InternalCall)] get; }

        /// <summary>The number of splat textures. Each alphamap texture holds the weights of four.</summary>
        public extern int alphamapLayers { [MethodImpl(InternalCall)] get; }
        public extern int alphamapResolution {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int alphamapWidth { [MethodImpl(InternalCall)] get; }
        public extern int alphamapHeight { [MethodImpl(InternalCall)] get; }
        public extern int baseMapResolution {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int alphamapTextureCount { [MethodImpl(InternalCall)] get; }
        public extern SplatPrototype[] splatPrototypes {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public void Init(int heightmapResolution, int detailResolution, int alphamapResolution) =>
            INTERNAL_CALL_Init(this, heightmapResolution, detailResolution, alphamapResolution);
        /// <summary>Users are the game objects that are notified of changes.</summary>
        public void AddUser(GameObject user) => INTERNAL_CALL_AddUser(this, user);
        public void RemoveUser(GameObject user) => INTERNAL_CALL_RemoveUser(this, user);
        public void UpdateUsers(TerrainChangedFlags flags) => INTERNAL_CALL_UpdateUsers(this, flags);

        public float GetHeight(int x, int y) => INTERNAL_CALL_GetHeight(this, x, y);
        /// <summary>The height above the terrain's base. The terrain runs from (0, 0) to (1, 1).</summary>
        public float GetInterpolatedHeight(float x, float y) =>
            INTERNAL_CALL_GetInterpolatedHeight(this, x, y);
        public float[,] GetHeights(int xBase, int yBase, int width, int height) =>
            INTERNAL_CALL_GetHeights(this, xBase, yBase, width, height);
        public void SetHeights(int xBase, int yBase, float[,] heights) {
            int width = heights.GetLength(1), height = heights.GetLength(0);
            if (xBase < 0 || yBase < 0 || xBase + width > heightmapWidth || yBase + height > heightmapHeight)
                throw new Exception(
                    Text.Format("Heights up to ({0}, {1}) lie outside the heightmap of {2} by {3}.",
                                xBase + width, yBase + height, heightmapWidth, heightmapHeight));
            Internal_SetHeights(xBase, yBase, width, height, heights);
        }
        public int GetAdjustedSize(int size) => INTERNAL_CALL_GetAdjustedSize(this, size);
        public float GetSteepness(float x, float y) => INTERNAL_CALL_GetSteepness(this, x, y);
        public Vector3 GetInterpolatedNormal(float x, float y) {
            Vector3 normal;
            INTERNAL_CALL_GetInterpolatedNormal(this, x, y, out normal);
            return normal;
        }
        /// <summary>A patch's height error at a level of detail, in world units.</summary>
        public float GetMaximumHeightError(int x, int y, int level) =>
            INTERNAL_CALL_GetMaximumHeightError(this, x, y, level);
        /// <summary>Sets heights and leaves the levels of detail to a later ComputeDelayedLod.</summary>
        public void SetHeightsDelayLOD(int xBase, int yBase, float[,] heights) =>
            Internal_SetHeightsDelayLOD(xBase, yBase, heights.GetLength(1), heights.GetLength(0), heights);
        /// <summary>Returns the indices of the patches that changed.</summary>
        public int[] ComputeDelayedLod() => INTERNAL_CALL_ComputeDelayedLod(this);
        /// <summary>Sets the mesh's vertices, and its triangles when there is a strip.</summary>
        public void UpdatePatchMesh(Mesh mesh, int x, int y, int level, bool withNormals, ushort[] strip) =>
            INTERNAL_CALL_UpdatePatchMesh(this, mesh, x, y, level, withNormals, strip);
        /// <summary>Sets the normals for a terrain that its neighbours, if any, continue.</summary>
        internal void UpdatePatchNormals(Mesh mesh, int x, int y, int level, TerrainData left,
                                         TerrainData top, TerrainData right, TerrainData bottom) =>
            INTERNAL_CALL_UpdatePatchNormals(this, mesh, x, y, level, left, top, right, bottom);
        public static void UpdatePatchIndicesFast(Mesh mesh, ushort[] strip) =>
            INTERNAL_CALL_UpdatePatchIndicesFast(mesh, strip);
        public Bounds GetBounds(int x, int y, int level) {
            Bounds bounds;
            INTERNAL_CALL_GetBounds(this, x, y, level, out bounds);
            return bounds;
        }
        public int GetTotalPatchCount() => INTERNAL_CALL_GetTotalPatchCount(this);

        /// <summary>Whether a detail patch has no plants.</summary>
        public bool IsPatchEmpty(int x, int y) => INTERNAL_CALL_IsPatchEmpty(this, x, y);
        public bool IsPatchDirty(int x, int y) => INTERNAL_CALL_IsPatchDirty(this, x, y);
        /// <summary>Changes whenever plants change there.</summary>
        internal int GetPatchRevision(int x, int y) => INTERNAL_CALL_GetPatchRevision(this, x, y);
        public void ResetDirtyDetails() => INTERNAL_CALL_ResetDirtyDetails(this);
        public void RefreshPrototypes() => INTERNAL_CALL_RefreshPrototypes(this);
        public int[] GetSupportedLayers(int xBase, int yBase, int width, int height) =>
            INTERNAL_CALL_GetSupportedLayers(this, xBase, yBase, width, height);
        public int[,] GetDetailLayer(int xBase, int yBase, int width, int height, int layer) =>
            INTERNAL_CALL_GetDetailLayer(this, xBase, yBase, width, height, layer);
        public void SetDetailLayer(int xBase, int yBase, int layer, int[,] details) =>
            Internal_SetDetailLayer(xBase, yBase, details.GetLength(1), details.GetLength(0), layer, details);
        /// <summary>Returns null if the patch has no plants of that render mode.</summary>
        public Mesh GenerateDetailMesh(int x, int y, Vector3 terrainSize, bool lit, DetailRenderMode mode) =>
            INTERNAL_CALL_GenerateDetailMesh(this, x, y, ref terrainSize, lit, mode);
        /// <summary>Costs less than setting all of them.</summary>
        internal void AddTreeInstance(TreeInstance tree) => INTERNAL_CALL_AddTreeInstance(this, ref tree);
        public void RecalculateTreePositions() => INTERNAL_CALL_RecalculateTreePositions(this);
        public void RemoveTreePrototype(int index) => INTERNAL_CALL_RemoveTreePrototype(this, index);
        public void RemoveDetailPrototype(int index) => INTERNAL_CALL_RemoveDetailPrototype(this, index);
        public void UpdateDetailPrototypesIfDirty() => INTERNAL_CALL_UpdateDetailPrototypesIfDirty(this);

        /// <summary>The weight of each splat texture, indexed by y, x and layer.</summary>
        public float[,,] GetAlphamaps(int x, int y, int width, int height) =>
            INTERNAL_CALL_GetAlphamaps(this, x, y, width, height);
        public void SetAlphamaps(int x, int y, float[,,] map) {
            if (map.GetLength(2) != alphamapLayers)
                throw new Exception(
                    Text.Format("The map must have {0} layers, as the terrain does.", alphamapLayers));
            Internal_SetAlphamaps(x, y, map.GetLength(1), map.GetLength(0), map);
        }
        public Texture2D GetAlphamapTexture(int index) => INTERNAL_CALL_GetAlphamapTexture(this, index);
        public Texture2D[] GetAlphamapTextures() {
            var textures = new Texture2D[alphamapTextureCount];
            for (int i = 0; i < textures.Length; ++i)
                textures[i] = GetAlphamapTexture(i);
            return textures;
        }
        /// <summary>All splat textures blended into one, for distant ground.</summary>
        public Texture2D GetBaseMap() => INTERNAL_CALL_GetBaseMap(this);
        public void RecalculateBaseMapIfDirty() => INTERNAL_CALL_RecalculateBaseMapIfDirty(this);
        public void SetBaseMapDirty() => INTERNAL_CALL_SetBaseMapDirty(this);

        private void Internal_SetHeights(int xBase, int yBase, int width, int height, float[,] heights) =>
            INTERNAL_CALL_Internal_SetHeights(this, xBase, yBase, width, height, heights);
        private void Internal_SetHeightsDelayLOD(int xBase, int yBase, int width, int height,
                                                 float[,] heights) =>
            INTERNAL_CALL_Internal_SetHeightsDelayLOD(this, xBase, yBase, width, height, heights);
        private void Internal_SetDetailLayer(int xBase, int yBase, int width, int height, int layer,
                                             int[,] details) =>
            INTERNAL_CALL_Internal_SetDetailLayer(this, xBase, yBase, width, height, layer, details);
        private void Internal_SetAlphamaps(int x, int y, int width, int height, float[,,] map) =>
            INTERNAL_CALL_Internal_SetAlphamaps(this, x, y, width, height, map);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Init(TerrainData self, int heightmapResolution,
                                                      int detailResolution, int alphamapResolution);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddUser(TerrainData self, GameObject user);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RemoveUser(TerrainData self, GameObject user);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_UpdateUsers(TerrainData self, TerrainChangedFlags flags);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetHeight(TerrainData self, int x, int y);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetInterpolatedHeight(TerrainData self, float x, float y);
        [MethodImpl(InternalCall)]
        private static extern float[,] INTERNAL_CALL_GetHeights(TerrainData self, int xBase, int yBase,
                                                                int width, int height);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetAdjustedSize(TerrainData self, int size);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetSteepness(TerrainData self, float x, float y);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetMaximumHeightError(
            TerrainData self, int x, int y, int level);
        [MethodImpl(InternalCall)]
        private static extern int[] INTERNAL_CALL_ComputeDelayedLod(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_UpdatePatchMesh(TerrainData self, Mesh mesh, int x, int y,
                                                                 int level, bool withNormals, ushort[] strip);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_UpdatePatchNormals(
            TerrainData self, Mesh mesh, int x, int y, int level, TerrainData left, TerrainData top,
            TerrainData right, TerrainData bottom);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_UpdatePatchIndicesFast(Mesh mesh, ushort[] strip);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetTotalPatchCount(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsPatchEmpty(TerrainData self, int x, int y);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsPatchDirty(TerrainData self, int x, int y);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetPatchRevision(TerrainData self, int x, int y);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ResetDirtyDetails(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RefreshPrototypes(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern int[] INTERNAL_CALL_GetSupportedLayers(
            TerrainData self, int xBase, int yBase, int width, int height);
        [MethodImpl(InternalCall)]
        private static extern int[,] INTERNAL_CALL_GetDetailLayer(
            TerrainData self, int xBase, int yBase, int width, int height, int layer);
        [MethodImpl(InternalCall)]
        private static extern Mesh INTERNAL_CALL_GenerateDetailMesh(
            TerrainData self, int x, int y, ref Vector3 terrainSize, bool lit, DetailRenderMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddTreeInstance(TerrainData self, ref TreeInstance tree);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RecalculateTreePositions(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RemoveTreePrototype(TerrainData self, int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RemoveDetailPrototype(TerrainData self, int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_UpdateDetailPrototypesIfDirty(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern float[,,] INTERNAL_CALL_GetAlphamaps(
            TerrainData self, int x, int y, int width, int height);
        [MethodImpl(InternalCall)]
        private static extern Texture2D INTERNAL_CALL_GetAlphamapTexture(TerrainData self, int index);
        [MethodImpl(InternalCall)]
        private static extern Texture2D INTERNAL_CALL_GetBaseMap(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RecalculateBaseMapIfDirty(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetBaseMapDirty(TerrainData self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetHeights(
            TerrainData self, int xBase, int yBase, int width, int height, float[,] heights);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetHeightsDelayLOD(
            TerrainData self, int xBase, int yBase, int width, int height, float[,] heights);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetDetailLayer(
            TerrainData self, int xBase, int yBase, int width, int height, int layer, int[,] details);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetAlphamaps(
            TerrainData self, int x, int y, int width, int height, float[,,] map);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_GetInterpolatedNormal(
            TerrainData self, float x, float y, out Vector3 normal);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_GetBounds(TerrainData self, int x, int y, int level,
                                                           out Bounds bounds);
    }
}
