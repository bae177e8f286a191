#version 440
layout(location = 0) in vec4 vertex;
layout(location = 1) in vec2 corner;
layout(location = 0) out vec2 texel;
layout(std140, binding = 0) uniform Values {
    mat4 matrix;
    float opacity;
    float radius;
    vec2 whole;
    vec2 shape;
} values;
out gl_PerVertex { vec4 gl_Position; };

void main()
{
    texel = corner;
    gl_Position = values.matrix * vertex;
}
