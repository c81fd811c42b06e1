layout(location = 0) in vec3 at;
layout(location = 1) in vec2 uvIn;
layout(location = 2) in vec4 tintIn;
layout(location = 3) in vec3 look;  // kind, sharpness, grow
uniform mat4 viewProjection;
out vec2 uv;
out vec4 tint;
flat out vec3 how;
void main() {
  uv = uvIn;
  tint = tintIn;
  how = look;
  gl_Position = viewProjection * vec4(at, 1.0);
}
