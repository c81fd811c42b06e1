// Brightens an image, up to white. "_Bright" 1: unchanged.
in vec2 uv;
in vec4 tint;
uniform sampler2D picture;
uniform float _Bright;
out vec4 color;

void main() {
  vec4 texel = texture(picture, uv);
  vec3 light = texel.rgb * _Bright;
  light += (texel.a - texel.rgb) * clamp((_Bright - 1.0) * 0.12, 0.0, 1.0);
  color = vec4(min(light, texel.a), texel.a) * tint;
}
