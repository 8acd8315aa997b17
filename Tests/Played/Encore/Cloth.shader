Shader "Cloth" { SubShader { Pass { SetTexture [_Backdrop] { combine texture } } } }
