// Takes the place of the engine's shader of this name.
Shader "Decal" { SubShader { Tags { "Queue" = "Background" } Pass { } } }
