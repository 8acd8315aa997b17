// Adds the texture, in the colours of the vertices.
Shader "Flare" {
    Properties {
        _MainTex ("Flare Texture", 2D) = "black" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend One One  ColorMask RGB
        Cull Off  ZWrite Off
        Fog { Mode Off }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { combine texture * primary }
        }
    }
}
