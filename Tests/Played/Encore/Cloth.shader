Shader "Cloth" { SubShader { UsePass "Weave/BASE" } }
