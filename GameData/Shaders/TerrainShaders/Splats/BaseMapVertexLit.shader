// A terrain's ground far away: all layers in one texture.
Shader "TerrainShaders/Splats/BaseMapVertexLit" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Geometry-100" "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse (1, 1, 1, 1) Ambient (1, 1, 1, 1) }
            SetTexture [_MainTex] { combine texture * primary double }
        }
    }
}
