#version 440
#extension GL_GOOGLE_include_directive : require
#include "../../roundedBox.glsl"
// Crops a texture and rounds its corners, with a soft edge at any scale and angle.
layout(location = 0) in vec2 fromCentre;
layout(location = 0) out vec4 fragColor;
layout(std140, binding = 0) uniform Values {
    mat4 matrix;
    float opacity;
    float radius;
    vec2 extent;
    vec2 crop;
} values;
layout(binding = 1) uniform sampler2D pixels;

void main()
{
    vec2 place = fromCentre * values.extent;
    float cover = clamp(insideRoundedBox(place, values.extent * 0.5, values.radius) / length(dFdx(place)), 0.0, 1.0);
    fragColor = texture(pixels, 0.5 + fromCentre * values.crop) * cover * values.opacity;
}
