layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 tangent;
layout(location = 3) in vec3 biTangent;
layout(location = 4) in vec2 textureCoordinate;

uniform mat4 viewProjection;

out Surface {
  vec3 place;
  vec3 normal;
  vec3 tangent;
  vec3 biTangent;
  vec2 texturePlace;
} surface;

void main() {
  surface.place = position;
  surface.normal = normal;
  surface.tangent = tangent;
  surface.biTangent = biTangent;
  surface.texturePlace = textureCoordinate;
  gl_Position = viewProjection * vec4(position, 1);
}
