#include "Lighting.glsl"

uniform float reach;

layout(location = 0) out vec4 sum;
layout(location = 1) out vec4 through;

// Surfaces come in any order: near ones weigh more than those behind them.
void main() {
  vec4 color = litColor();
  if (color.a >= 0.98 || color.a <= 0.002) discard;
  float nearness = 1 - min(length(eye - surface.place) / reach, 0.99);
  sum = vec4(color.rgb, 1) * color.a * (0.01 + pow(nearness, 4) * 50);
  through = vec4(color.a);
}
