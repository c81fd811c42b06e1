in vec2 uv;
in vec4 tint;
flat in vec3 how;
uniform sampler2D picture;
out vec4 color;
void main() {
  vec4 texel = texture(picture, uv);
  if (how.x > 1.5) {  // glyph: distance to the edge, one half on it
    float cover = clamp((texel.r - 0.5 + how.z) * how.y + 0.5, 0.0, 1.0);
    color = vec4(tint.rgb, 1.0) * (tint.a * cover);
  } else if (how.x > 0.5) {  // in greys
    color = vec4(vec3(dot(texel.rgb, vec3(0.3, 0.59, 0.11))), texel.a) * tint.a;
  } else {
    color = vec4(texel.rgb * tint.rgb, texel.a) * tint.a;
  }
}
