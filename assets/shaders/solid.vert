layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 surface;            // z: baked shade
uniform mat4 model;
out vec3 vPlace, vNormal, vInside;
out float vShade;

void main() {
    vec4 p = model * vec4(position, 1.0);
    vPlace = p.xyz;
    vNormal = mat3(model) * normal;
    vInside = position;
    vShade = surface.z;
    gl_Position = viewProj * p;
}
