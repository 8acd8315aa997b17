// Has the assets' fallback in every level.
Shader "Glass" { Fallback "Tinted" }
