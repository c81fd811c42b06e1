// A glyph. The texture contains the distance from each pixel to the glyph's edge, with 0.5 on the edge. So the glyph is
// sharp at any size, and its outline is the same glyph, enlarged by look.y.
in vec2 uv;
in vec4 tint;
in vec2 look;
uniform sampler2D picture;
out vec4 color;

void main() { color = tint * clamp((texture(picture, uv).r - 0.5 + look.y) * look.x + 0.5, 0.0, 1.0); }
