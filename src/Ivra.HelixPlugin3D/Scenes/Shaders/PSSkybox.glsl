uniform samplerCube sky;
uniform vec3 skyUp, skyFront;

in vec4 far;
out vec4 result;

// A sky box is painted as seen from within, with its front ahead; who looks at the model's front looks there.
void main() {
  vec3 direction = far.xyz / far.w;
  result = texture(sky, vec3(dot(direction, cross(skyUp, skyFront)), dot(direction, skyUp), -dot(direction, skyFront)));
  result.a = 1;
}
