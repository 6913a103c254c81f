#version 440

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;
layout(std140, binding = 0) uniform buf {
  mat4 qt_Matrix;
  float qt_Opacity;
  float fadeTop;
  float fadeBottom;
};
layout(binding = 1) uniform sampler2D source;

void main() {
  float shown = smoothstep(0.0, fadeTop, qt_TexCoord0.y)
              * smoothstep(0.0, fadeBottom, 1.0 - qt_TexCoord0.y);
  colour = texture(source, qt_TexCoord0) * qt_Opacity * shown;
}
