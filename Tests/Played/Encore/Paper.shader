Shader "Paper" {
    Properties { _MainTex ("Picture", 2D) = "white" {} }
    SubShader { Pass { SetTexture [_MainTex] { combine texture } } }
}
