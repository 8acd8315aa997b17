// Darkens what is behind the particles; white changes nothing.
Shader "Particle Multiply" {
    Properties {
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend Zero SrcColor  ColorMask RGB
        Cull Off  ZWrite Off
        Fog { Color (1, 1, 1, 1) }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { combine texture * primary }
            SetTexture [_MainTex] { constantColor (1, 1, 1, 1) combine constant lerp (previous alpha) previous }
        }
    }
}
