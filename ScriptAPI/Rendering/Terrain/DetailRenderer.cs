using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// Draws one terrain's grass and small plants for one camera, with one mesh per patch and render mode.
    /// </summary>
    internal sealed class DetailRenderer {
        private const int ModeCount = 3;
        private const float HardEdgeCutoff = 0.375f;
        // From the terrain data's settings to the units of the grass shaders.
        private const float WaveTimeScale = 0.05f, WaveSpeedScale = 0.4f, WaveAmountScale = 6;

        private const string Cutoff = "_Cutoff";
        private const string SqrViewDistance = "_SqrViewDistance";
        private const string CameraPosition = "_CameraPosition";
        private const string Wave = "_WaveAndDistance";
        private const string CameraRight = "_CameraRight";
        private const string CameraUp = "_CameraUp";

        private static readonly string[] shaderNames = {
            "Terrain/Details/VertexLit", "Terrain/Details/WavingGrass", "Terrain/Details/WavingGrassBillboard"
        };

        private readonly TerrainData terrainData;
        private readonly Vector3 position;
        // One per render mode for soft vegetation, then one per mode for hard edges.
        private readonly Material[] materials = new Material[2 * ModeCount];
        private List<DetailPatch>[] patchLists = NewLists();
        private Vector3 terrainSize;
        private bool meshesLit;
        private float waveTime;

        public DetailRenderer(TerrainData terrainData, Vector3 position) {
            this.terrainData = terrainData;
            this.position = position;
            for (int i = 0; i < materials.Length; ++i) {
                materials[i] = new Material(Shader.Find(shaderNames[i % ModeCount])) {
                    hideFlags = HideFlags.EngineOwned,
                    mainTexture = terrainData.plantAtlasTexture
                };
                if (i >= ModeCount)
                    materials[i].SetFloat(Cutoff, HardEdgeCutoff);
            }
        }

        private static List<DetailPatch>[] NewLists() =>
            new[] { new List<DetailPatch>(), new List<DetailPatch>(), new List<DetailPatch>() };

        public void Cleanup() {
            foreach (Material material in materials)
                Object.DestroyImmediate(material);
            DiscardAllPatches();
        }

        public void DiscardAllPatches() {
            foreach (List<DetailPatch> list in patchLists) {
                foreach (DetailPatch patch in list)
                    Object.DestroyImmediate(patch.mesh);
                list.Clear();
            }
        }

        private DetailPatch CreatePatch(int x, int z, bool lit, int mode) => new DetailPatch {
            x = x,
            z = z,
            revision = terrainData.GetPatchRevision(x, z),
            mesh = terrainData.GenerateDetailMesh(x, z, terrainSize, lit, (DetailRenderMode)mode)
        };

        // Null if there is none, or if its plants or the ground below them have changed.
        private DetailPatch TakeCachedPatch(int x, int z, int mode) {
            List<DetailPatch> list = patchLists[mode];
            int index = list.FindIndex(patch => patch.x == x && patch.z == z);
            if (index < 0 || list[index].revision != terrainData.GetPatchRevision(x, z))
                return null;
            DetailPatch found = list[index];
            list.RemoveAt(index);
            return found;
        }

        public void Render(Camera camera, Light[] lights, float viewDistance, bool lit, int layer) {
            terrainSize = terrainData.size;
            int side = terrainData.patchCount;
            if (side == 0)
                return;
            if (Application.isPlaying)
                waveTime += Time.deltaTime * terrainData.wavingGrassStrength * WaveTimeScale;

            terrainData.UpdateDetailPrototypesIfDirty();
            foreach (Material material in materials)
                material.mainTexture = terrainData.plantAtlasTexture;
            if (meshesLit != lit) {
                DiscardAllPatches();
                meshesLit = lit;
            }

            Vector3 eye = camera.transform.position - position;
            List<DetailPatch>[] near = GatherPatches(camera, eye, viewDistance, side);
            Graphics.SetupVertexLights(lights);
            DrawPatches(near, camera, eye, viewDistance, layer);

            // The patches still in the old lists are out of range now, or have been replaced.
            DiscardAllPatches();
            patchLists = near;
        }

        private List<DetailPatch>[] GatherPatches(Camera camera, Vector3 eye, float viewDistance, int side) {
            List<DetailPatch>[] near = NewLists();
            Plane[] planes = GeometryUtility.ExtractPlanes(camera);
            int firstMode = materials[0].shader.isSupported ? 0 : 1;
            PatchRange columns = new PatchRange(eye.x, viewDistance, terrainSize.x, side);
            PatchRange rows = new PatchRange(eye.z, viewDistance, terrainSize.z, side);
            for (int z = rows.first; z <= rows.last; ++z) {
                for (int x = columns.first; x <= columns.last; ++x) {
                    if (terrainData.IsPatchEmpty(x, z))
                        continue;
                    for (int mode = firstMode; mode < ModeCount; ++mode) {
                        DetailPatch patch = TakeCachedPatch(x, z, mode) ?? CreatePatch(x, z, meshesLit, mode);
                        patch.visible = patch.mesh && IsVisible(patch.mesh.bounds, eye, viewDistance, planes);
                        near[mode].Add(patch);
                    }
                }
            }
            return near;
        }

        private bool IsVisible(Bounds bounds, Vector3 eye, float viewDistance, Plane[] planes) {
            if (bounds.SqrDistance(eye) > viewDistance * viewDistance)
                return false;
            bounds.center += position;
            return GeometryUtility.TestPlanesAABB(planes, bounds);
        }

        private void DrawPatches(List<DetailPatch>[] lists, Camera camera, Vector3 eye, float viewDistance,
                                 int layer) {
            float sqrDistance = viewDistance * viewDistance;
            var axes = new CameraAxes(camera.transform);
            var wave = new Vector4(waveTime, terrainData.wavingGrassSpeed * WaveSpeedScale,
                                   terrainData.wavingGrassAmount * WaveAmountScale, sqrDistance);
            var block = new MaterialPropertyBlock();
            block.AddFloat(SqrViewDistance, sqrDistance);
            block.AddVector(CameraPosition, new Vector4(eye.x, eye.y, eye.z, 1));
            block.AddVector(Wave, wave);
            block.AddVector(CameraRight, axes.right);
            block.AddVector(CameraUp, axes.up);

            int firstMaterial = QualitySettings.softVegetation ? 0 : ModeCount;
            for (int mode = 0; mode < ModeCount; ++mode) {
                foreach (DetailPatch patch in lists[mode]) {
                    if (patch.visible)
                        Graphics.DrawMesh(patch.mesh, position, Quaternion.identity,
                                          materials[firstMaterial + mode], layer, camera, 0, block);
                }
            }
        }
    }
}
