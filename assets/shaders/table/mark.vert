// A horizontal square above a pocket, for the mark of a pocket call or for the flash after a pot.
layout(location = 0) in vec3 position;           // corners of -1..1
uniform vec4 mark[6];                            // x, z, and two values for the fragment shader
out vec2 vPlace;
flat out vec2 vMiddle, vMark;

void main() {
    vec4 m = mark[gl_InstanceID];
    vPlace = position.xz * 10.0;
    vMiddle = m.xy;
    vMark = m.zw;
    gl_Position = viewProj * vec4(m.x + vPlace.x, 4.6, m.y + vPlace.y, 1.0);
}
