uniform vec2 crop;
uniform float depth;

out vec2 texturePlace;

void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  texturePlace = 0.5 + (corner - 0.5) * crop;
  gl_Position = vec4(corner * 2 - 1, depth, 1);
}
