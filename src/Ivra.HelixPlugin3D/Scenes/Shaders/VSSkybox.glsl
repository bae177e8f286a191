uniform mat4 toWorld;

out vec4 far;

// The four corners of the picture, behind everything.
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2 - 1;
  gl_Position = vec4(corner, 1, 1);
  far = toWorld * gl_Position;
}
