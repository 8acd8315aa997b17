// Shows the rectangles that letters are drawn in.
Shader "Boxes" {
    Properties { _MainTex ("Font Texture", 2D) = "white" {} }
    SubShader { Pass { ZTest Always  ZWrite Off  Cull Off  Color (1, 1, 1, 1) } }
}
