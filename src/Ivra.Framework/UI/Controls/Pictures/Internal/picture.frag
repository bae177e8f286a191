#version 440
#extension GL_GOOGLE_include_directive : require
#include "../../roundedBox.glsl"
// Crops a texture and rounds its corners, with a soft edge at any scale and angle.
layout(location = 0) in vec2 texel;
layout(location = 0) out vec4 fragColor;
layout(std140, binding = 0) uniform Values {
    mat4 matrix;
    float opacity;
    float radius;
    vec2 whole;
    vec2 shape;
} values;
layout(binding = 1) uniform sampler2D pixels;

void main()
{
    vec2 place = (texel - 0.5) * values.whole;
    float cover = clamp(insideRoundedBox(place, values.shape * 0.5, values.radius) / length(dFdx(place)), 0.0, 1.0);
    fragColor = texture(pixels, texel) * cover * values.opacity;
}
