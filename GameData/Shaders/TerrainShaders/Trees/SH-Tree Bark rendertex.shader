// The trunk and branches of a tree while its picture for the distance is taken, without fog.
Shader "Terrain/Trees/SH-Tree Bark rendertex" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }
    SubShader {
        Fog { Mode Off }
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double }
        }
    }
}
