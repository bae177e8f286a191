uniform vec4 part;  // Its place in the picture, and its size.
uniform float depth;

out vec2 texturePlace;

void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  texturePlace = part.xy + corner * part.zw;
  gl_Position = vec4(corner * 2 - 1, depth, 1);
}
