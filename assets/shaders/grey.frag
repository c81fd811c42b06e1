// A disabled widget: its image in grey.
in vec2 uv;
in vec4 tint;
uniform sampler2D picture;
out vec4 color;

void main() {
  vec4 texel = texture(picture, uv);
  color = vec4(vec3(dot(texel.rgb, vec3(0.3, 0.59, 0.11))), texel.a) * tint.a;
}
