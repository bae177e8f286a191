#include "Lighting.glsl"

out vec4 result;

// What can be seen through is left to the pass for that.
void main() {
  result = litColor();
  if (result.a < 0.98) discard;
}
