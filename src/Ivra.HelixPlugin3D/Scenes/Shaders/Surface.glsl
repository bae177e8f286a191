// What a mesh's surface looks like at a pixel.
in Surface {
  vec3 place;
  vec3 normal;
  vec3 tangent;
  vec3 biTangent;
  vec2 texturePlace;
} surface;

uniform vec4 diffuseColor;
uniform sampler2D diffuseMap, alphaMap;
uniform bool hasDiffuseMap, hasAlphaMap, alphaFromRed;

vec4 ownColor() {
  vec4 color = diffuseColor;
  if (hasDiffuseMap) color *= texture(diffuseMap, surface.texturePlace);
  if (hasAlphaMap) {
    vec4 alpha = texture(alphaMap, surface.texturePlace);
    color.a *= alphaFromRed ? alpha.r : alpha.a;
  }
  return color;
}
