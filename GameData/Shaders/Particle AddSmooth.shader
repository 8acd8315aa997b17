// Adds the particles softly: what is bright already changes little.
Shader "Particle AddSmooth" {
    Properties {
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend One OneMinusSrcColor  ColorMask RGB
        Cull Off  ZWrite Off
        Fog { Color (0, 0, 0, 0) }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { combine texture * primary }
            SetTexture [_MainTex] { combine previous * previous alpha, previous }
        }
    }
}
