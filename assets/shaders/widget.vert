// All widgets of the 2D interface: rectangles in world space, with a tint that is premultiplied by alpha.
layout(location = 0) in vec3 at;
layout(location = 1) in vec2 uvIn;
layout(location = 2) in vec4 tintIn;
layout(location = 3) in vec2 lookIn;
uniform mat4 viewProjection;
out vec2 uv;
out vec4 tint;
out vec2 look;  // for a glyph: sharpness and enlargement; otherwise the position in the widget, 0 to 1

void main() {
  uv = uvIn;
  tint = tintIn;
  look = lookIn;
  gl_Position = viewProjection * vec4(at, 1.0);
}
