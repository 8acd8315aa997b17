// A terrain's ground far away: all layers in one texture. Lit by the terrain's lightmap: the device draws
// no shadows that could fade into it.
Shader "Terrain/BaseMapRealtime" {
    Properties {
        _BaseMap ("Ground", 2D) = "white" {}
        _LightMap ("Lightmap", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Geometry-100" "RenderType" = "Opaque" }
        Pass {
            SetTexture [_BaseMap] { combine texture }
            SetTexture [_LightMap] { combine previous * texture }
        }
    }
}
