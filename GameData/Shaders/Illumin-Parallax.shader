// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Illumin-Parallax" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _Parallax ("Height", Range (0.005, 0.08)) = 0.02
        _MainTex ("Texture", 2D) = "white" {}
        _Illum ("Glow in Alpha", 2D) = "black" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
        _ParallaxMap ("Height Map in Alpha", 2D) = "black" {}
    }
    Fallback "Illumin-Diffuse"
}
