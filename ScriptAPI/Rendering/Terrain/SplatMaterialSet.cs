namespace OrvelEngine {
    /// <summary>
    /// The materials of a terrain's ground. Near the camera each pass adds four ground textures, far away the
    /// whole ground is one picture.
    /// </summary>
    internal sealed class SplatMaterialSet {
        private const int LightingModes = 3;
        private const int MostPasses = 32;
        private const int LayersInPass = 4;

        private const string BaseMap = "_BaseMap";
        private const string Lightmap = "_LightMap";
        private const string Fade = "_ShadowFade";
        private const string Control = "_Control";
        private const string Splat = "_Splat";
        // A shader that does all the work in one pass says so by this tag.
        private const string PassTag = "SplatPasses";
        private const string SinglePass = "One";

        private static readonly string[] shaderKinds = { "BaseMap", "FirstPass", "AddPass" };
        private static readonly string[] shaderLightings = { "VertexLit", "Lightmap", "Realtime" };

        private readonly TerrainData terrainData;
        private readonly Shader[] shaders = new Shader[LightingModes * 3];
        private readonly Material[,] splatMaterials = new Material[LightingModes, MostPasses];
        private readonly Material[] baseMapMaterials = new Material[LightingModes];

        public SplatMaterialSet(TerrainData terrainData) { this.terrainData = terrainData; }

        public void Cleanup() {
            foreach (Material material in splatMaterials)
                Object.DestroyImmediate(material);
            foreach (Material material in baseMapMaterials)
                Object.DestroyImmediate(material);
        }

        private void EnsureShaders(int mode) {
            if (shaders[mode * 3])
                return;
            for (int kind = 0; kind < 3; ++kind)
                shaders[mode * 3 + kind] =
                    Shader.Find("Terrain/" + shaderKinds[kind] + shaderLightings[mode]);
        }

        private Shader GetShader(int mode, bool firstPass) => shaders[mode * 3 + (firstPass ? 1 : 2)];

        public Material GetBaseMapMaterial(TerrainLighting lighting) {
            int mode = (int)lighting;
            EnsureShaders(mode);
            if (!baseMapMaterials[mode]) {
                var material = new Material(shaders[mode * 3]) { hideFlags = HideFlags.EngineOwned };
                material.SetTexture(BaseMap, terrainData.GetBaseMap());
                if (lighting != TerrainLighting.VertexLit)
                    material.SetTexture(Lightmap, terrainData.lightmap);
                baseMapMaterials[mode] = material;
            }
            return baseMapMaterials[mode];
        }

        /// <summary>
        /// The passes for a lighting mode are in that mode's row. Real-time shadows fade into the lightmap up
        /// to the fade distance.
        /// </summary>
        public Material[,] GetSplatMaterials(TerrainLighting lighting, float fadeDistance,
                                             out int passCount) {
            int mode = (int)lighting;
            EnsureShaders(mode);
            int layers = Mathf.Min(terrainData.alphamapLayers, MostPasses * LayersInPass);
            SplatPrototype[] prototypes = terrainData.splatPrototypes;
            Vector3 size = terrainData.size;
            passCount = 0;
            Material material = null;
            for (int layer = 0; layer < Mathf.Max(layers, 1); ++layer) {
                int pass = layer / LayersInPass;
                if (pass == passCount) {
                    ++passCount;
                    material = PreparePass(lighting, pass, fadeDistance);
                    if (material.GetTag(PassTag, false) == SinglePass)
                        break;
                }
                if (pass < layers) {
                    material.SetTexture(Control, terrainData.GetAlphamapTexture(pass));
                    material.name = "Ground, pass " + pass;
                } else {
                    material.SetTexture(Control, null);
                }
                SetupSplatLayer(material, Splat + layer % LayersInPass,
                                layer < layers ? prototypes[layer] : null, size);
            }
            return splatMaterials;
        }

        private Material PreparePass(TerrainLighting lighting, int pass, float fadeDistance) {
            int mode = (int)lighting;
            Material material = splatMaterials[mode, pass];
            if (!material) {
                material = new Material(GetShader(mode, pass == 0)) { hideFlags = HideFlags.EngineOwned };
                splatMaterials[mode, pass] = material;
            }
            if (lighting != TerrainLighting.VertexLit)
                material.SetTexture(Lightmap, terrainData.lightmap);
            if (material.HasProperty(BaseMap))
                material.SetTexture(BaseMap, terrainData.GetBaseMap());
            if (lighting == TerrainLighting.LightmapAndRealtimeShadows)
                material.SetVector(Fade, FadeVector(fadeDistance));
            return material;
        }

        // z and w make 0 of four fifths of the distance, and 1 of the whole.
        internal static Vector4 FadeVector(float fadeDistance) {
            float start = fadeDistance * 0.8f;
            float slope = 1 / (fadeDistance - start);
            return new Vector4(1, 1 / fadeDistance, slope, -start * slope);
        }

        private static void SetupSplatLayer(Material material, string propertyName, SplatPrototype layer,
                                            Vector3 terrainSize) {
            if (layer == null) {
                material.SetTexture(propertyName, null);
                return;
            }
            material.SetTexture(propertyName, layer.texture);
            material.SetTextureScale(propertyName, new Vector2(terrainSize.x / layer.tileSize.x,
                                                               terrainSize.z / layer.tileSize.y));
        }
    }
}
