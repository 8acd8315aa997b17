// Small meshes that grow on a terrain, in the colours of their vertices.
Shader "Terrain/Details/VertexLit" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "Opaque" }
        AlphaTest Greater [_Cutoff]
        Pass {
            Lighting On
            ColorMaterial AmbientAndDiffuse
            SetTexture [_MainTex] { combine texture * primary double, texture }
        }
    }
}
