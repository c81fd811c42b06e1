// A ring over a pocket that may be called; lies level above the rails.
layout(location = 0) in vec3 position;           // corners of -1..1
uniform vec4 mark[6];                            // x, z, alpha, 1 when picked
out vec2 vPlace;
flat out vec2 vMark;

void main() {
    vec4 m = mark[gl_InstanceID];
    vPlace = position.xz * 10.0;
    vMark = m.zw;
    gl_Position = viewProj * vec4(m.x + vPlace.x, 4.6, m.y + vPlace.y, 1.0);
}
