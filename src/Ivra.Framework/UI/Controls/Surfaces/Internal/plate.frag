#version 440
layout(location = 0) in vec2 fromCentre;
layout(location = 1) in vec4 shape; // half the width and height, the radius, the rim's width
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 rimColor;
layout(location = 0) out vec4 fragColor;

void main()
{
    vec2 corner = abs(fromCentre) - shape.xy + shape.z;
    float inside = shape.z - length(max(corner, 0.0)) - min(max(corner.x, corner.y), 0.0);
    vec2 cover = clamp(vec2(inside, inside - shape.w) / length(dFdx(fromCentre)) + 0.5, 0.0, 1.0);
    fragColor = mix(rimColor, color, cover.y) * cover.x;
}
