#version 440
#extension GL_GOOGLE_include_directive : require
#include "../../roundedBox.glsl"
layout(location = 0) in vec2 fromCentre;
layout(location = 1) in vec4 shape; // half the width and height, the radius, the rim's width
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 rimColor;
layout(location = 0) out vec4 fragColor;

void main()
{
    float inside = insideRoundedBox(fromCentre, shape.xy, shape.z);
    vec2 cover = clamp(vec2(inside, inside - shape.w) / length(dFdx(fromCentre)) + 0.5, 0.0, 1.0);
    fragColor = mix(rimColor, color, cover.y) * cover.x;
}
