// A terrain's ground far away: all layers in one texture.
Shader "Terrain/BaseMapVertexLit" {
    Properties {
        _BaseMap ("Ground", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Geometry-100" "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse (1, 1, 1, 1) Ambient (1, 1, 1, 1) }
            SetTexture [_BaseMap] { combine texture * primary double }
        }
    }
}
