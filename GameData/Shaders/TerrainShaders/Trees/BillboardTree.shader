// Distant trees as billboards, tinted by their vertex colours. This device never draws them: the terrain uses
// billboards only where there are vertex programs.
Shader "Terrain/Trees/Billboard" {
    Properties {
        _MainTex ("Tree Pictures", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent-100" "IgnoreProjector" = "True" "RenderType" = "TreeBillboard" }
        Blend SrcAlpha OneMinusSrcAlpha  ColorMask RGB
        Cull Off  ZWrite Off
        AlphaTest Greater 0
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { combine texture * primary, texture }
        }
    }
}
