// Particles lit like other surfaces: leaves, snow.
Shader "Particle VertexLit Blended" {
    Properties {
        _Emission ("Light of Its Own", Color) = (0.2, 0.2, 0.2, 0)
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend SrcAlpha OneMinusSrcAlpha  AlphaTest Greater 0.001  ColorMask RGB
        Cull Off  ZWrite Off
        Pass {
            Lighting On
            Material { Emission [_Emission] }
            ColorMaterial AmbientAndDiffuse
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
        }
    }
}
