// The trunk and branches of a tree on a terrain.
Shader "Terrain/Trees/SH-Tree Bark" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "TreeOpaque" "BillboardShader" = "Terrain/Trees/SH-Tree Bark rendertex" }
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double }
        }
    }
}
