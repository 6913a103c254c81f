#version 440
#extension GL_GOOGLE_include_directive : enable
#include "block.glsl"

layout(location = 0) in vec2 point;
layout(location = 0) out vec4 fragColor;

void main() {
    vec4 color = values[0];
    vec2 offset = values[1].xy;
    float spread = values[1].z;
    float sigma = values[1].w;
    float hollow = values[2].x;

    // A logistic curve is close to the edge of a Gaussian blur; it is bent to end at 3 sigma.
    float away = outside(point - offset, frame.xy + spread, frame.z + spread) / sigma;
    float light = max(1.006 / (1.0 + exp(1.702 * max(away, -8.0))) - 0.006, 0.0);
    light *= 1.0 - hollow * coverage(point);
    fragColor = dithered(color * light * opacity, gl_FragCoord.xy);
}
