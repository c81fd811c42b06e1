// An enamel sign in the dim hall. The lamp over the table lights mostly its upper middle.
uniform sampler2D picture;
uniform float alpha;
in vec2 at;
in vec2 across;
out vec4 color;

void main() {
  vec2 far = (across - vec2(0.5, 0.8)) * vec2(1.5, 0.45);
  float light = 0.2 + 0.35 * exp(-4.0 * dot(far, far));
  color = texture(picture, at) * alpha;
  color.rgb *= light;
}
