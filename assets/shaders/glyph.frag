// A letter kept as distances to its edge, one half on it: sharp at any size, and with an outline when it is grown.
in vec2 uv;
in vec4 tint;
in vec2 look;
uniform sampler2D picture;
out vec4 color;

void main() { color = tint * clamp((texture(picture, uv).r - 0.5 + look.y) * look.x + 0.5, 0.0, 1.0); }
