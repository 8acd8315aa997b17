namespace OrvelEngine {
    /// <summary>
    /// The materials of a terrain's ground. Near the camera each pass adds four splat textures; far away the
    /// base map is used.
    /// </summary>
    internal sealed class SplatMaterialSet {
        private const int LightingModes = 3;
        private const int MaxPasses = 32;
        private const int LayersInPass = 4;
        private const int BaseMapShader = 0, FirstPassShader = 1, AddPassShader = 2, ShaderKindCount = 3;
        // As a fraction of the fade distance.
        private const float FadeStart = 0.8f;

        private const string BaseMap = "_BaseMap";
        private const string Lightmap = "_LightMap";
        private const string Fade = "_ShadowFade";
        private const string Control = "_Control";
        private const string Splat = "_Splat";
        // A shader that needs only one pass declares it with this tag.
        private const string PassTag = "SplatPasses";
        private const string SinglePass = "One";

        private static readonly string[] shaderKinds = { "BaseMap", "FirstPass", "AddPass" };
        private static readonly string[] shaderLightings = { "VertexLit", "Lightmap", "Realtime" };

        private readonly TerrainData terrainData;
        private readonly Shader[,] shaders = new Shader[LightingModes, ShaderKindCount];
        private readonly Material[,] splatMaterials = new Material[LightingModes, MaxPasses];
        private readonly Material[] baseMapMaterials = new Material[LightingModes];

        public SplatMaterialSet(TerrainData terrainData) { this.terrainData = terrainData; }

        public void Cleanup() {
            foreach (Material material in splatMaterials)
                Object.DestroyImmediate(material);
            foreach (Material material in baseMapMaterials)
                Object.DestroyImmediate(material);
        }

        private void EnsureShaders(int mode) {
            if (shaders[mode, BaseMapShader])
                return;
            for (int kind = 0; kind < ShaderKindCount; ++kind)
                shaders[mode, kind] = Shader.Find("Terrain/" + shaderKinds[kind] + shaderLightings[mode]);
        }

        private Shader GetShader(int mode, bool firstPass) =>
            shaders[mode, firstPass ? FirstPassShader : AddPassShader];

        public Material GetBaseMapMaterial(TerrainLighting lighting) {
            int mode = (int)lighting;
            EnsureShaders(mode);
            if (!baseMapMaterials[mode]) {
                var material = new Material(shaders[mode, BaseMapShader]) {
                    hideFlags = HideFlags.EngineOwned
                };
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
            int layers = Mathf.Min(terrainData.alphamapLayers, MaxPasses * LayersInPass);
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

        // distance * z + w is 0 where the fade starts and 1 at the fade distance.
        internal static Vector4 FadeVector(float fadeDistance) {
            float start = fadeDistance * FadeStart;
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
