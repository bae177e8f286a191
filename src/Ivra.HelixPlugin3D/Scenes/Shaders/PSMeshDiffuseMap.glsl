#include "Surface.glsl"

uniform vec3 eye;
uniform bool isUnrolled;

out vec4 result;

const float pi = 3.14159265;

// The place in the picture of a whole sphere at which that direction lies: +y in its middle, +z at its top.
vec2 unroll(vec3 direction) {
  return 0.5 + vec2(atan(direction.x, direction.y) / (2 * pi), -atan(direction.z, length(direction.xy)) / pi);
}

void main() {
  // Without levels: the place jumps where the picture's ends meet, and a line would show there.
  result = isUnrolled ? vec4(textureLod(diffuseMap, unroll(surface.place - eye), 0).rgb, 1) : ownColor();
}
