Shader "Weave" { SubShader { Pass { Name "Base" SetTexture [_Backdrop] { combine texture } } } }
