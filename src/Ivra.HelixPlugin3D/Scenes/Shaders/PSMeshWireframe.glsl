uniform vec4 diffuseColor;

out vec4 result;

void main() { result = vec4(diffuseColor.rgb * 0.7, 1); }
