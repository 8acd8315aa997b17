Shader "Lit" {
    Properties { _Color ("Color", Color) = (1, 1, 1, 1)  _MainTex ("Picture", 2D) = "white" {} }
    SubShader { Pass {
        Material { Diffuse [_Color] Ambient [_Color] }
        Lighting On
        SetTexture [_MainTex] { combine texture * primary double, texture * primary }
    } }
}
