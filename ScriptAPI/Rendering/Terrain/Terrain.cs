using System;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// Draws terrain data in the scene: ground, trees and details. Each camera has its own renderers for
    /// them, which queue their meshes while that camera renders.
    /// </summary>
    [SerializePrivateVariables]
    public class Terrain : MonoBehaviour {
        private const string FirstVersionWithPositions = "1.0";
        private const int UnusedCameraStateFrames = 100;
        private const float MinViewDistance = 0.001f;
        private const float MinShadowFadeDistance = 0.1f;

        private TerrainData m_TerrainData;
        private Terrain m_LeftNeighbor;
        private Terrain m_RightNeighbor;
        private Terrain m_BottomNeighbor;
        private Terrain m_TopNeighbor;
        private float m_TreeViewDistance = 5000;
        private float m_BillboardStartDistance = 50;
        private float m_CrossFadeWidth = 5;
        private int m_MaxFullDetailTrees = 50;
        private float m_DetailViewDistance = 80;
        private float m_PixelErrorLimit = 5;
        private float m_BaseMapDistance = 1000;
        private int m_MaximumLod;
        private TerrainLighting m_Lighting;
        private bool m_CastShadows = true;
        // The lighting setting of older content, converted once.
        private bool m_Lightmapped;
        private bool m_LightingUpgraded;

        public bool drawTreesAndDetails = true;
        /// <summary>Whether all cameras use the main camera's level of detail.</summary>
        public bool useMainCameraState;
        public TerrainRenderFlags renderParts = TerrainRenderFlags.All;

        [NonSerialized] private TreeDatabase treeDatabase;
        [NonSerialized]
        private readonly List<TerrainCameraState> cameraStates = new List<TerrainCameraState>();
        [NonSerialized] private Vector3 lastPosition;
        [NonSerialized] private TerrainChangedFlags pendingChanges;

        private static readonly List<Terrain> activeTerrains = new List<Terrain>();
        private static bool? s_ContentHasPositions;

        public static Terrain lastEnabledTerrain { get; private set; }

        public TerrainData terrainData {
            get { return m_TerrainData; }
            set {
                if (ReferenceEquals(value, m_TerrainData))
                    return;
                bool isActive = activeTerrains.Contains(this);
                if (isActive)
                    DetachFromData();
                m_TerrainData = value;
                if (isActive)
                    AttachToData();
            }
        }
        /// <summary>
        /// The distance up to which trees are drawn as billboards. This device has no billboards, so trees
        /// end at billboardStartDistance; 0 still hides them all.
        /// </summary>
        public float treeViewDistance {
            get { return m_TreeViewDistance; }
            set { m_TreeViewDistance = value; }
        }
        /// <summary>The distance up to which trees are drawn as meshes.</summary>
        public float billboardStartDistance {
            get { return m_BillboardStartDistance; }
            set { m_BillboardStartDistance = value; }
        }
        public float crossFadeWidth { get { return m_CrossFadeWidth; } set { m_CrossFadeWidth = value; } }
        public int maxFullDetailTrees {
            get { return m_MaxFullDetailTrees; }
            set { m_MaxFullDetailTrees = value; }
        }
        public float detailViewDistance {
            get { return m_DetailViewDistance; }
            set { m_DetailViewDistance = value; }
        }
        /// <summary>The largest allowed error of the ground on the screen, in pixels.</summary>
        public float pixelErrorLimit { get { return m_PixelErrorLimit; } set { m_PixelErrorLimit = value; } }
        /// <summary>The distance beyond which the ground is drawn with the base map.</summary>
        public float baseMapDistance { get { return m_BaseMapDistance; } set { m_BaseMapDistance = value; } }
        public float splatDistance { get { return m_BaseMapDistance; } set { m_BaseMapDistance = value; } }
        /// <summary>The finest level of detail that is drawn; 0 is the finest there is.</summary>
        public int maximumLod { get { return m_MaximumLod; } set { m_MaximumLod = value; } }
        public TerrainLighting lighting { get { return m_Lighting; } set { m_Lighting = value; } }
        public bool castShadows { get { return m_CastShadows; } set { m_CastShadows = value; } }
        public bool lightmapped { get { return m_Lightmapped; } set { m_Lightmapped = value; } }

        public static GameObject CreateGameObjectForData(TerrainData data) {
            var holder = new GameObject("Terrain", typeof(Terrain), typeof(TerrainCollider));
            ((TerrainCollider)holder.GetComponent(typeof(TerrainCollider))).terrainData = data;
            var terrain = (Terrain)holder.GetComponent(typeof(Terrain));
            terrain.terrainData = data;
            terrain.OnEnable();
            return holder;
        }

        public void SetNeighbors(Terrain left, Terrain top, Terrain right, Terrain bottom) {
            m_LeftNeighbor = left;
            m_TopNeighbor = top;
            m_RightNeighbor = right;
            m_BottomNeighbor = bottom;
        }

        /// <summary>The ground's height above the terrain's position.</summary>
        public float HeightAt(Vector3 worldPosition) {
            Vector3 local = worldPosition - GetPosition();
            Vector3 size = terrainData.size;
            return terrainData.GetInterpolatedHeight(local.x / size.x, local.z / size.z);
        }

        /// <summary>Older content was made for terrains that always lie at the origin.</summary>
        public Vector3 GetPosition() => ContentHasPositions ? transform.position : Vector3.zero;

        private static bool ContentHasPositions {
            get {
                if (s_ContentHasPositions == null)
                    s_ContentHasPositions = Application.GetBuildOrvelVersion() >=
                                            Application.GetNumericOrvelVersion(FirstVersionWithPositions);
                return s_ContentHasPositions.Value;
            }
        }

        private void AttachToData() {
            if (!terrainData || treeDatabase != null)
                return;
            treeDatabase = new TreeDatabase(terrainData);
            terrainData.AddUser(gameObject);
            // Only users hear of heights whose levels of detail are left for later.
            terrainData.ComputeDelayedLod();
        }

        private void DetachFromData() {
            if (terrainData)
                terrainData.RemoveUser(gameObject);
            if (treeDatabase != null)
                treeDatabase.Cleanup();
            treeDatabase = null;
            ResetCameraStates();
        }

        private void OnEnable() {
            AttachToData();
            lastEnabledTerrain = this;
            if (!activeTerrains.Contains(this))
                activeTerrains.Add(this);
        }

        private void OnDisable() {
            activeTerrains.Remove(this);
            if (lastEnabledTerrain == this)
                lastEnabledTerrain = null;
            DetachFromData();
        }

        public void AddTree(TreeInstance instance) {
            // A disabled terrain has no database; it reads the data again when it is enabled.
            if (treeDatabase == null) {
                TreeDatabase.AddTree(terrainData, instance);
                return;
            }
            bool hadTrees = terrainData.treeCount > 0;
            bool isOnlyChange = treeDatabase.AddTree(ref instance);
            foreach (TerrainCameraState state in cameraStates) {
                if (!hadTrees)
                    ReplaceTreeRenderer(state);
                else if (isOnlyChange)
                    state.treeRenderer.AddTree(instance);
                else
                    state.treeRenderer.RebuildClusters();
            }
        }

        private void ReplaceTreeRenderer(TerrainCameraState state) {
            state.treeRenderer.Cleanup();
            state.treeRenderer = new TreeRenderer(treeDatabase, GetPosition());
        }

        /// <summary>
        /// Removes the trees in a circle that have the prototype, or all for -1. Position and radius are
        /// normalized: the terrain runs from (0, 0) to (1, 1).
        /// </summary>
        public void RemoveTrees(Vector2 position, float radius, int prototypeIndex) {
            if (treeDatabase == null)
                TreeDatabase.RemoveTrees(terrainData, position, radius, prototypeIndex);
            else if (treeDatabase.RemoveTrees(position, radius, prototypeIndex) > 0)
                cameraStates.ForEach(state => state.treeRenderer.RemoveTrees());
        }

        public void NotifyTerrainChanged(TerrainChangedFlags flags) {
            if ((flags & TerrainChangedFlags.Everything) != 0)
                ResetCameraStates();
            else
                pendingChanges |= flags;
        }

        public void RefreshDetails(bool all) {
            // Changed patches are built anew when they are drawn next.
            if (all)
                cameraStates.ForEach(state => state.detailRenderer.DiscardAllPatches());
            terrainData.ResetDirtyDetails();
        }

        public void ApplyPendingChanges() {
            TerrainChangedFlags changes = pendingChanges;
            pendingChanges = 0;
            if (changes == 0 || treeDatabase == null || !terrainData)
                return;
            bool heightmapOnly = renderParts == TerrainRenderFlags.Heightmap;
            if (heightmapOnly)
                // Painting is in progress: plants and levels of detail follow once all parts are drawn again. New
                // heights move the plants.
                pendingChanges = changes & ~TerrainChangedFlags.Heightmap | TerrainChangedFlags.Placement;
            else
                RefreshPlants(changes);

            if ((changes & TerrainChangedFlags.Heightmap) != 0)
                cameraStates.ForEach(state => state.heightmapRenderer.Rebuild());
            if ((changes & TerrainChangedFlags.DelayedHeights) != 0)
                RefreshDelayedHeights(heightmapOnly);
        }

        private void RefreshDelayedHeights(bool heightmapOnly) {
            if (heightmapOnly) {
                cameraStates.ForEach(state => state.heightmapRenderer.RefreshPatchErrors());
                return;
            }
            int[] patches = terrainData.ComputeDelayedLod();
            foreach (TerrainCameraState state in cameraStates) {
                // The list is empty if a script or another terrain of the same data has taken it already.
                if (patches.Length > 0)
                    state.heightmapRenderer.RefreshPatches(patches);
                else
                    state.heightmapRenderer.Rebuild();
            }
        }

        private void RefreshPlants(TerrainChangedFlags changes) {
            bool newTrees = treeDatabase.RefreshInstances();
            if ((changes & TerrainChangedFlags.Prototypes) != 0) {
                treeDatabase.RefreshPrototypes();
                foreach (TerrainCameraState state in cameraStates) {
                    ReplaceTreeRenderer(state);
                    state.detailRenderer.DiscardAllPatches();
                }
            } else if (newTrees) {
                cameraStates.ForEach(state => state.treeRenderer.RebuildClusters());
            }
        }

        public void ResetCameraStates() {
            if (terrainData && treeDatabase != null)
                treeDatabase.RefreshAll();
            cameraStates.ForEach(state => state.Cleanup());
            cameraStates.Clear();
        }

        public void PurgeCameraStates() {
            int frame = Time.renderedFrameCount;
            cameraStates.RemoveAll(state => {
                int unused = frame - state.lastUsedFrame;
                bool isGone = !state.camera || unused > UnusedCameraStateFrames || unused < 0;
                if (isGone)
                    state.Cleanup();
                return isGone;
            });
        }

        // Null if the camera's culling mask excludes the terrain's layer.
        private Camera FindCurrentCamera() {
            Camera camera = Camera.current;
            if (!camera || (camera.cullingMask & 1 << gameObject.layer) == 0)
                return null;
            Camera main = useMainCameraState ? Camera.mainCamera : null;
            return main ? main : camera;
        }

        private HeightmapRenderer GetCurrentHeightmapRenderer() {
            Camera camera = FindCurrentCamera();
            TerrainCameraState state =
                camera ? cameraStates.Find(candidate => candidate.camera == camera) : null;
            return state == null ? null : state.heightmapRenderer;
        }

        private TerrainCameraState GetCurrentCameraState() {
            Camera camera = FindCurrentCamera();
            if (!camera)
                return null;
            TerrainCameraState state = cameraStates.Find(candidate => candidate.camera == camera);
            if (state != null && !state.heightmapRenderer.terrainData) {
                ResetCameraStates();
                state = null;
            }
            if (state == null) {
                if (!terrainData) {
                    Debug.LogAsError("The terrain has no terrain data.", this);
                    return null;
                }
                state = CreateCameraState(camera);
            }
            state.lastUsedFrame = Time.renderedFrameCount;
            return state;
        }

        private TerrainCameraState CreateCameraState(Camera camera) {
            AttachToData();
            Vector3 position = GetPosition();
            var state = new TerrainCameraState {
                camera = camera,
                heightmapRenderer = new HeightmapRenderer(terrainData, position),
                treeRenderer = new TreeRenderer(treeDatabase, position),
                detailRenderer = new DetailRenderer(terrainData, position)
            };
            cameraStates.Add(state);
            return state;
        }

        /// <summary>Queues what the current camera sees of all terrains.</summary>
        public static void CullAllTerrains() {
            var terrains = new List<Terrain>(activeTerrains);
            RunStep(terrains, terrain => terrain.Prepare());
            // Neighbours can be matched only after each has selected its patches.
            RunStep(terrains, terrain => terrain.GetShownHeightmap()?.SetNeighbors(
                HeightmapOf(terrain.m_LeftNeighbor), HeightmapOf(terrain.m_TopNeighbor),
                HeightmapOf(terrain.m_RightNeighbor), HeightmapOf(terrain.m_BottomNeighbor)));
            RunStep(terrains, terrain => terrain.GetShownHeightmap()?.RestrictLevelDifference());
            RunStep(terrains, terrain => terrain.Draw());
        }

        // A terrain that throws is reported and removed from the list, so that the others are still drawn.
        private static void RunStep(List<Terrain> terrains, Action<Terrain> step) {
            for (int i = 0; i < terrains.Count; ++i) {
                try {
                    step(terrains[i]);
                } catch (Exception exception) {
                    Debug.LogAsError("The terrain could not be drawn: " + exception, terrains[i]);
                    terrains.RemoveAt(i--);
                }
            }
        }

        // Scripts and data files can hold values that the enum does not define.
        private TerrainLighting EffectiveLighting =>
            lighting == TerrainLighting.Lightmap || lighting == TerrainLighting.LightmapAndRealtimeShadows
                ? lighting
                : TerrainLighting.VertexLit;

        private static HeightmapRenderer HeightmapOf(Terrain terrain) =>
            terrain ? terrain.GetCurrentHeightmapRenderer() : null;

        private bool Shows(TerrainRenderFlags part) => (renderParts & part) != 0;
        private bool ShowsTrees =>
            Shows(TerrainRenderFlags.Trees) && drawTreesAndDetails && treeViewDistance > MinViewDistance;
        private bool ShowsDetails =>
            Shows(TerrainRenderFlags.Details) && drawTreesAndDetails && detailViewDistance > MinViewDistance;
        private HeightmapRenderer GetShownHeightmap() =>
            Shows(TerrainRenderFlags.Heightmap) ? GetCurrentHeightmapRenderer() : null;

        private void Prepare() {
            Vector3 position = GetPosition();
            if (position != lastPosition) {
                lastPosition = position;
                ResetCameraStates();
            }
            if (!ContentHasPositions && !m_LightingUpgraded) {
                lighting = lightmapped ? TerrainLighting.Lightmap : TerrainLighting.VertexLit;
                m_LightingUpgraded = true;
            }
            PurgeCameraStates();
            ApplyPendingChanges();

            TerrainCameraState state = GetCurrentCameraState();
            if (state == null)
                return;
            terrainData.RecalculateBaseMapIfDirty();
            if (Shows(TerrainRenderFlags.Heightmap)) {
                float baseMapStart =
                    renderParts == TerrainRenderFlags.Heightmap ? float.PositiveInfinity : baseMapDistance;
                state.heightmapRenderer.UpdateLod(state.camera, EffectiveLighting, maximumLod,
                                                  pixelErrorLimit, baseMapStart);
            }
        }

        private void Draw() {
            TerrainCameraState state = GetCurrentCameraState();
            if (state == null)
                return;
            int layer = gameObject.layer;
            Light[] lights = Light.GetLights(LightType.Directional, layer);
            bool isLightmapped = EffectiveLighting != TerrainLighting.VertexLit;
            if (Shows(TerrainRenderFlags.Heightmap))
                state.heightmapRenderer.Render(state.camera, layer, ShadowFadeDistance(), castShadows);
            if (ShowsDetails)
                state.detailRenderer.Render(state.camera, lights, detailViewDistance, isLightmapped, layer);
            if (ShowsTrees)
                state.treeRenderer.Render(state.camera, lights, billboardStartDistance, treeViewDistance,
                                          crossFadeWidth, maxFullDetailTrees, isLightmapped, layer);
        }

        private float ShadowFadeDistance() {
            if (lighting != TerrainLighting.LightmapAndRealtimeShadows)
                return 1;
            float shadows = Mathf.Min(billboardStartDistance, QualitySettings.shadowDistance);
            return Mathf.Max(Mathf.Min(shadows, baseMapDistance), MinShadowFadeDistance);
        }

        /// <summary>Queues the trees that the current camera does not see but whose shadows it may.</summary>
        public static void CullAllTerrainsShadowCaster() =>
            RunStep(new List<Terrain>(activeTerrains), terrain => terrain.DrawShadowCasters());

        private void DrawShadowCasters() {
            TerrainCameraState state = GetCurrentCameraState();
            if (state == null || !ShowsTrees)
                return;
            float distance = Mathf.Min(billboardStartDistance, treeViewDistance);
            state.treeRenderer.RenderShadowCasters(state.camera, distance, maxFullDetailTrees,
                                                   gameObject.layer);
        }
    }
}
