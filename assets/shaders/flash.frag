// Adds light to an image: the texture "_FlashTex", moved by "_FlashOffset".
in vec2 uv;
in vec4 tint;
in vec2 look;
uniform sampler2D picture, _FlashTex;
uniform vec4 _FlashOffset;
out vec4 color;

void main() {
  vec4 texel = texture(picture, uv);
  vec2 at = vec2(look.x - 0.1 * look.y, look.y) + _FlashOffset.xy;
  float light = texture(_FlashTex, at).r;
  color = vec4(min(texel.rgb + texel.a * light * 0.7, texel.a), texel.a) * tint;
}
