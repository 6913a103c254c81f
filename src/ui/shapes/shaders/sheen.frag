#version 440

// A slanted band of light that crosses a rounded box once, as `sweep` runs from 0 to 1.
layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 colour;
layout(std140, binding = 0) uniform buf {
  mat4 qt_Matrix;
  float qt_Opacity;
  float sweep;
  vec2 box;
  float corner;
};

void main() {
  vec2 from = (qt_TexCoord0 - 0.5) * box;
  float outside = length(max(abs(from) - box / 2.0 + corner, 0.0)) - corner;
  float centre = mix(-2.5, 2.5, sweep) * 0.225 * box.x;
  float across = dot(from - vec2(centre, 0.0), vec2(cos(0.35), sin(0.35)));
  float light = max(0.0, 1.0 - abs(across) / (0.275 * box.x));
  colour = vec4(0.22 * light * clamp(0.5 - outside, 0.0, 1.0) * qt_Opacity);
}
