// What every shaded item hands to its shaders; see `Shading` in shaded_item.h.
layout(std140, binding = 0) uniform Block {
    mat4 matrix;
    vec4 frame; // half the item's width and height, its corner radius, screen pixels per unit
    vec4 values[12];
    float opacity;
};

// How far a point, measured from the centre, lies outside a rounded box; negative inside.
float outside(vec2 point, vec2 halfSize, float radius) {
    radius = clamp(radius, 0.0, min(halfSize.x, halfSize.y));
    vec2 beyond = abs(point) - halfSize + radius;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
}

// How much of the pixel at that point the item's own rounded box covers.
float coverage(vec2 point) {
    return clamp(0.5 - outside(point, frame.xy, frame.z) * frame.w, 0.0, 1.0);
}

// Dark gradients band: shakes a premultiplied colour by up to one level.
vec4 dithered(vec4 color, vec2 pixel) {
    float noise = fract(52.9829189 * fract(dot(pixel, vec2(0.06711056, 0.00583715)))) - 0.5;
    return vec4(color.rgb + noise / 255.0 * min(color.a * 255.0, 1.0), color.a);
}
