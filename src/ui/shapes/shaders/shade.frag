#version 440
#extension GL_GOOGLE_include_directive : enable
#include "block.glsl"

layout(location = 0) in vec2 point;
layout(location = 0) out vec4 fragColor;

void main() {
    vec2 from = values[0].xy;
    vec2 way = values[0].zw;
    float reach = values[1].x;
    float t = reach > 0.0 ? distance(point, from) / reach : dot(point - from, way) / dot(way, way);

    // Eight colours from values[4] on; their stops are values[2] and values[3].
    vec4 early = values[2];
    vec4 late = values[3];
    vec4 first = clamp((t - early) / max(vec4(early.yzw, late.x) - early, 0.0001), 0.0, 1.0);
    vec3 last = clamp((t - late.xyz) / max(late.yzw - late.xyz, 0.0001), 0.0, 1.0);
    vec4 color = mix(values[4], values[5], first.x);
    color = mix(color, values[6], first.y);
    color = mix(color, values[7], first.z);
    color = mix(color, values[8], first.w);
    color = mix(color, values[9], last.x);
    color = mix(color, values[10], last.y);
    color = mix(color, values[11], last.z);

    float edge = frame.z > 0.0 ? coverage(point) : 1.0;
    fragColor = dithered(color * edge * opacity, gl_FragCoord.xy);
}
