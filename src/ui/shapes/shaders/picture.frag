#version 440
#extension GL_GOOGLE_include_directive : enable
#include "block.glsl"

layout(location = 0) in vec2 point;
layout(location = 0) out vec4 fragColor;

layout(binding = 1) uniform sampler2D picture;

void main() {
    vec4 tint = values[0];
    vec4 part = values[1]; // of the picture: its centre, and its size per unit of the item
    float edge = frame.z > 0.0 ? coverage(point) : 1.0;
    fragColor = texture(picture, part.xy + point * part.zw) * tint * edge * opacity;
    if (values[2].x > 0.0) fragColor = dithered(fragColor, gl_FragCoord.xy);
}
