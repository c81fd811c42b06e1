// A rectangle on the cloth.
layout(location = 0) in vec3 position;           // corners of -1..1
uniform vec4 area;                               // smallest x and z, largest x and z
out vec2 vPlace;

void main() {
    vPlace = mix(area.xy, area.zw, position.xz * 0.5 + 0.5);
    gl_Position = viewProj * vec4(vPlace.x, 0.27, vPlace.y, 1.0);
}
