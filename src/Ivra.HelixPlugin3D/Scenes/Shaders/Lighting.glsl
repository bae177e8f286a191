#include "Surface.glsl"

uniform vec3 eye, lightUp, lightDown, lightDirection, specularColor;
uniform float lightRange, shininess;
uniform sampler2D normalMap;
uniform bool hasNormalMap;

// Files wind their faces either way, and some have no normals worth the name: the side that is seen is the front.
vec3 normalTowards(vec3 toEye) {
  vec3 flatNormal = cross(dFdx(surface.place), dFdy(surface.place));
  if (dot(flatNormal, toEye) < 0) flatNormal = -flatNormal;
  vec3 normal = dot(surface.normal, surface.normal) > 1e-6 ? surface.normal : flatNormal;
  normal = normalize(dot(normal, flatNormal) < 0 ? -normal : normal);
  if (hasNormalMap) {
    // It may be any picture: it never tilts a normal by more than 45 degrees.
    vec3 tilt = texture(normalMap, surface.texturePlace).xyz * 2 - 1;
    tilt.z = max(tilt.z, max(length(tilt.xy), 0.01));
    normal = normalize(tilt.x * surface.tangent - tilt.y * surface.biTangent + tilt.z * normal);
  }
  return normal;
}

vec4 litColor() {
  vec4 color = ownColor();
  vec3 toEye = normalize(eye - surface.place);
  vec3 normal = normalTowards(toEye);

  vec3 light = vec3(0.26);
  vec3 shine = vec3(0);
  // The lamps above and below, the sun, and the lamp at the camera.
  vec4 strength = vec4(0.3, 0.18, 0.22, 0.36);
  vec3 toUp = lightUp - surface.place, toDown = lightDown - surface.place;
  if (length(toUp) > lightRange) strength.x = 0;
  if (length(toDown) > lightRange) strength.y = 0;
  mat4x3 towards = mat4x3(normalize(toUp), normalize(toDown), -lightDirection, toEye);
  for (int i = 0; i < 4; ++i) {
    light += strength[i] * max(dot(normal, towards[i]), 0.0);
    if (shininess >= 1)
      shine += strength[i] * pow(max(dot(normal, normalize(towards[i] + toEye)), 0.0), shininess);
  }
  return vec4(color.rgb * light + specularColor * shine, color.a);
}
