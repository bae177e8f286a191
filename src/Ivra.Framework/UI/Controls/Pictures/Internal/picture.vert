#version 440
layout(location = 0) in vec4 vertex;
layout(location = 1) in vec2 corner;
layout(location = 0) out vec2 fromCentre;
layout(std140, binding = 0) uniform Values {
    mat4 matrix;
    float opacity;
    float radius;
    vec2 extent;
    vec2 crop;
} values;
out gl_PerVertex { vec4 gl_Position; };

void main()
{
    fromCentre = corner - 0.5;
    gl_Position = values.matrix * vertex;
}
