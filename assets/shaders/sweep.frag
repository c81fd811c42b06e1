// Moves a strip of light over an image, from left to right while "_ScrollU" falls from 0 to -1.
in vec2 uv;
in vec4 tint;
in vec2 look;
uniform sampler2D picture;
uniform float _CanFlow, _ScrollU, _ScrollV, _Brightness;
out vec4 color;

void main() {
  vec4 texel = texture(picture, uv);
  float away = look.x - 0.25 * look.y + _ScrollV - mix(-0.15, 1.4, -_ScrollU);
  float strip = exp(-away * away * 90.0) * _CanFlow;
  vec3 light = texel.rgb * max(_Brightness, 0.0) + texel.a * strip * 0.55;
  color = vec4(min(light, texel.a), texel.a) * tint;
}
