#version 440
#extension GL_GOOGLE_include_directive : enable
#include "block.glsl"

layout(location = 0) in vec4 position;
layout(location = 1) in vec2 fromCentre;
layout(location = 0) out vec2 point;
out gl_PerVertex { vec4 gl_Position; };

void main() {
    point = fromCentre;
    gl_Position = matrix * position;
}
