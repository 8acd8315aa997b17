namespace OrvelEngine {
    // Drawing of plain textures.
    public static partial class GUI {
        // Both shaders clip to the current group.
        private const string BlendShader = @"Shader ""GUI/Blended Texture"" {
    Properties { _MainTex (""Texture"", Any) = ""white"" {} }
    SubShader {
        Lighting Off Cull Off ZWrite Off ZTest Always Fog { Mode Off }
        Blend SrcAlpha OneMinusSrcAlpha
        BindChannels { Bind ""vertex"", vertex Bind ""color"", color Bind ""TexCoord"", texcoord }
        Pass {
            SetTexture [_MainTex] { combine primary * texture }
            SetTexture [_GUIClipTexture] { combine previous, previous * texture alpha }
        }
    }
}";
        private const string BlitShader = @"Shader ""GUI/Opaque Texture"" {
    Properties { _MainTex (""Texture"", Any) = ""white"" {} }
    SubShader {
        Lighting Off Cull Off ZWrite Off ZTest Always Fog { Mode Off }
        AlphaTest Greater 0.5
        BindChannels { Bind ""vertex"", vertex Bind ""color"", color Bind ""TexCoord"", texcoord }
        Pass {
            SetTexture [_MainTex] { combine primary * texture }
            SetTexture [_GUIClipTexture] { combine previous, texture alpha }
        }
    }
}";

        private static Material blendMaterial;
        private static Material blitMaterial;

        public static void DrawTexture(Rect position, Texture image) =>
            DrawTexture(position, image, TextureScaleMode.Stretch);
        public static void DrawTexture(Rect position, Texture image, TextureScaleMode scaleMode) =>
            DrawTexture(position, image, scaleMode, true);
        public static void DrawTexture(Rect position, Texture image, TextureScaleMode scaleMode,
                                       bool alphaBlend) =>
            DrawTexture(position, image, scaleMode, alphaBlend, 0);
        /// <summary>imageAspect overrides the texture's ratio of width to height; 0 keeps its own.</summary>
        public static void DrawTexture(Rect position, Texture image, TextureScaleMode scaleMode,
                                       bool alphaBlend, float imageAspect) {
            if (Event.current.type != EventType.Repaint)
                return;
            if (imageAspect == 0)
                imageAspect = (float)((double)image.width / image.height);
            float aspect = (float)((double)position.width / position.height);
            // Crop shows this fraction of the texture's longer side; Fit fills this fraction of the
            // rectangle.
            float part = imageAspect < aspect ? imageAspect / aspect : aspect / imageAspect;
            float rest = (1 - part) * 0.5f;
            var source = new Rect(0, 0, 1, 1);
            if (scaleMode == TextureScaleMode.Crop)
                source = imageAspect < aspect ? new Rect(0, rest, 1, part) : new Rect(rest, 0, part, 1);
            else if (scaleMode == TextureScaleMode.Fit && imageAspect < aspect)
                position = new Rect(position.x + position.width * rest, position.y, position.width * part,
                                    position.height);
            else if (scaleMode == TextureScaleMode.Fit)
                position = new Rect(position.x, position.y + position.height * rest, position.width,
                                    position.height * part);
            else if (scaleMode != TextureScaleMode.Stretch)
                return;
            Graphics.DrawTexture(position, image, source, 0, 0, 0, 0, color,
                                 alphaBlend ? BlendMaterial() : BlitMaterial());
        }

        private static Material BlendMaterial() => GetMaterial(ref blendMaterial, BlendShader);
        private static Material BlitMaterial() => GetMaterial(ref blitMaterial, BlitShader);

        // Creates the material on first use, and again after a script has destroyed it.
        private static Material GetMaterial(ref Material material, string shader) {
            if (material == null) {
                material = new Material(shader);
                material.hideFlags = HideFlags.EngineOwned;
                material.shader.hideFlags = HideFlags.EngineOwned;
            }
            return material;
        }
    }
}
