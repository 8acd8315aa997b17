// Has its level's fallback.
Shader "Level Glass" { Fallback "Tinted" }
