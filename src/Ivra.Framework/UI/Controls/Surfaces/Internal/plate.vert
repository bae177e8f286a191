#version 440
layout(location = 0) in vec4 vertex;
layout(location = 1) in vec2 cornerFromCentre;
layout(location = 2) in vec4 cornerShape;
layout(location = 3) in vec4 cornerColor;
layout(location = 4) in vec4 cornerRimColor;
layout(location = 0) out vec2 fromCentre;
layout(location = 1) out vec4 shape;
layout(location = 2) out vec4 color;
layout(location = 3) out vec4 rimColor;
layout(std140, binding = 0) uniform Values {
    mat4 matrix;
    float opacity;
} values;
out gl_PerVertex { vec4 gl_Position; };

void main()
{
    fromCentre = cornerFromCentre;
    shape = cornerShape;
    color = cornerColor * values.opacity;
    rimColor = (cornerRimColor + cornerColor * (1.0 - cornerRimColor.a)) * values.opacity;
    gl_Position = values.matrix * vertex;
}
