// A matt surface with a second, finer texture: its middle grey changes nothing.
Shader "Normal-DiffuseDetail" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Detail ("Detail", 2D) = "gray" {}
    }
    SubShader {
        Tags { "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
            SetTexture [_Detail] { combine previous * texture double, previous }
        }
    }
}
