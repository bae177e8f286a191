uniform sampler2D sum, through;

in vec2 texturePlace;
out vec4 result;

// A plain picture is a sum with the weight 1, through which nothing shines.
void main() {
  vec4 color = texture(sum, texturePlace);
  result = vec4(color.rgb / max(color.a, 1e-5), 1 - texture(through, texturePlace).a);
}
