// Horizontal strips for the guide lines and the cue's shadow. Distant strips are made wide enough to be visible.
layout(location = 0) in vec3 position;           // corners of -1..1
uniform vec4 line[3];                            // from x, z, to x, z
uniform vec2 shape;                              // height, half width
uniform vec4 tint[3];
flat out vec4 vTint;
out vec2 vPlace, vStrip;                         // vStrip: x scene units from the start, y -1..1 across

void main() {
    vec4 l = line[gl_InstanceID];
    vTint = tint[gl_InstanceID];
    vec2 d = l.zw - l.xy;
    float size = max(length(d), 0.001), along = position.x * 0.5 + 0.5;
    vec2 side = vec2(-d.y, d.x) / size, p = mix(l.xy, l.zw, along);
    vec3 v = toEye(vec3(p.x, shape.x, p.y));
    float away = (viewProj * vec4(p.x, shape.x, p.y, 1.0)).w * eye.w;
    float slant = mix(1.0, max(v.y, 0.05), abs(dot(normalize(v.xz + 0.0001), side)));
    vPlace = p + side * position.z * max(shape.y, away * 0.002 / slant);
    vStrip = vec2(along * size, position.z);
    gl_Position = viewProj * vec4(vPlace.x, shape.x, vPlace.y, 1.0);
}
