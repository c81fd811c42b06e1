// A ring over a pocket, level above the rails: one that may be called, or has caught a ball.
layout(location = 0) in vec3 position;           // corners of -1..1
uniform vec4 mark[6];                            // x, z, and what the ring shows
out vec2 vPlace;
flat out vec2 vMiddle, vMark;

void main() {
    vec4 m = mark[gl_InstanceID];
    vPlace = position.xz * 10.0;
    vMiddle = m.xy;
    vMark = m.zw;
    gl_Position = viewProj * vec4(m.x + vPlace.x, 4.6, m.y + vPlace.y, 1.0);
}
