// Takes the place of the engine's, but only in its own level.
Shader "Flare" { SubShader { Tags { "Queue" = "Background" } Pass { } } }
