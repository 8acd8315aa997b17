// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Alpha-Parallax" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _Parallax ("Height", Range (0.005, 0.08)) = 0.02
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
        _ParallaxMap ("Height Map in Alpha", 2D) = "black" {}
    }
    Fallback "Alpha-Diffuse"
}
