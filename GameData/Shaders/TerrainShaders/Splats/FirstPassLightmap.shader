// The first four layers of a terrain's ground. Four layers, each as strong as one channel of the control
// texture. The dot product picks the channel: it sees colours as -1 to 1, so the control texture is first
// squeezed into the upper half. Lit by the terrain's lightmap.
Shader "Terrain/FirstPassLightmap" {
    Properties {
        _Control ("Share of Each Layer", 2D) = "black" {}
        _Splat0 ("Layer 0 (Red)", 2D) = "white" {}
        _Splat1 ("Layer 1 (Green)", 2D) = "white" {}
        _Splat2 ("Layer 2 (Blue)", 2D) = "white" {}
        _Splat3 ("Layer 3 (Alpha)", 2D) = "white" {}
        _LightMap ("Lightmap", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Geometry-100" "RenderType" = "Opaque" }
        ColorMask RGB
        Pass {
            Blend SrcAlpha Zero
            SetTexture [_Control] { constantColor (1, 1, 1, 0.5) combine texture lerp (constant alpha) constant }
            SetTexture [_Control] { constantColor (1, 0.5, 0.5, 1) combine previous dot3rgba constant }
            SetTexture [_Splat0] { combine texture, previous }
            SetTexture [_LightMap] { combine previous * texture, previous }
        }
        Pass {
            Blend SrcAlpha One  ZWrite Off
            SetTexture [_Control] { constantColor (1, 1, 1, 0.5) combine texture lerp (constant alpha) constant }
            SetTexture [_Control] { constantColor (0.5, 1, 0.5, 1) combine previous dot3rgba constant }
            SetTexture [_Splat1] { combine texture, previous }
            SetTexture [_LightMap] { combine previous * texture, previous }
        }
        Pass {
            Blend SrcAlpha One  ZWrite Off
            SetTexture [_Control] { constantColor (1, 1, 1, 0.5) combine texture lerp (constant alpha) constant }
            SetTexture [_Control] { constantColor (0.5, 0.5, 1, 1) combine previous dot3rgba constant }
            SetTexture [_Splat2] { combine texture, previous }
            SetTexture [_LightMap] { combine previous * texture, previous }
        }
        Pass {
            Blend SrcAlpha One  ZWrite Off
            SetTexture [_Control] { combine texture }
            SetTexture [_Splat3] { combine texture, previous }
            SetTexture [_LightMap] { combine previous * texture, previous }
        }
    }
}
