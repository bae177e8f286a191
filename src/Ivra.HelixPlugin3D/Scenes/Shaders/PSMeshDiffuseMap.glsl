#include "Surface.glsl"

out vec4 result;

void main() { result = ownColor(); }
