#version 440

// The blur behind `Glass`. `behind` is a small copy of the backdrop; `texel` is half a sigma.
layout(std140, binding = 0) uniform Block {
    mat4 qt_Matrix;
    float qt_Opacity;
    float radius;
    vec2 size;
    vec2 texel;
    vec4 ground;
};
layout(binding = 1) uniform sampler2D behind;
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

void main() {
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int y = -2; y <= 2; ++y) {
        for (int x = -2; x <= 2; ++x) {
            vec2 away = vec2(x, y) * 1.5;
            float weight = exp(-dot(away, away) / 8.0);
            sum += textureLod(behind, qt_TexCoord0 + away * texel, 2.5) * weight;
            weights += weight;
        }
    }
    vec2 beyond = abs(qt_TexCoord0 - 0.5) * size - size / 2.0 + radius;
    float edge = clamp(0.5 + radius - length(max(beyond, 0.0)), 0.0, 1.0);
    sum /= weights;
    fragColor = (sum + ground * (1.0 - sum.a)) * edge * qt_Opacity;
}
