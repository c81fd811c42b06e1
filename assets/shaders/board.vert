// A flat image with its middle at its node. The corners are computed from the vertex number.
uniform mat4 place;
uniform vec2 size;
uniform vec4 uv;
out vec2 at;
out vec2 across;

void main() {
  across = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  at = uv.xy + across * uv.zw;
  gl_Position = place * vec4((across - 0.5) * size, 0.0, 1.0);
}
