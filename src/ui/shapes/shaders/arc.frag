#version 440
#extension GL_GOOGLE_include_directive : enable
#include "block.glsl"

layout(location = 0) in vec2 point;
layout(location = 0) out vec4 fragColor;

void main() {
    vec4 color = values[0];
    float radius = values[1].x;
    float halfThickness = values[1].y;
    float sweep = values[1].z; // clockwise from the top, in radians

    float angle = mod(atan(point.x, -point.y), 6.2831853);
    float toEnds = min(distance(point, vec2(0.0, -radius)),
                       distance(point, radius * vec2(sin(sweep), -cos(sweep))));
    float away = angle <= sweep ? abs(length(point) - radius) : toEnds;
    fragColor = color * clamp(0.5 - (away - halfThickness) * frame.w, 0.0, 1.0) * opacity;
}
