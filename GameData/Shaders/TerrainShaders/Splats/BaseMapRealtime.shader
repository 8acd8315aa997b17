// A terrain's ground far away: all layers in one texture. Lit by the terrain's lightmap: the device draws
// no shadows that could fade into it.
Shader "TerrainShaders/Splats/BaseMapRealtime" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
        _LightMap ("Lightmap", 2D) = "gray" {}
    }
    SubShader {
        Tags { "Queue" = "Geometry-100" "RenderType" = "Opaque" }
        Pass {
            SetTexture [_MainTex] { combine texture }
            SetTexture [_LightMap] { combine previous * texture double }
        }
    }
}
