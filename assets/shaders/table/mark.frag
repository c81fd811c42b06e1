// The mark for a pocket call: red while the player can choose, green on the called pocket.
in vec2 vPlace;
flat in vec2 vMark;                              // x opacity, y 1: called
out vec4 colour;

void main() {
    float d = length(vPlace), e = fwidth(d);
    float ring = smoothstep(6.2 - e, 6.2 + e, d) * (1.0 - smoothstep(7.4 - e, 7.4 + e, d));
    float glow = exp(-abs(d - 6.8) * 0.75) * 0.55;
    float inside = (1.0 - smoothstep(6.0, 6.6, d)) * 0.22;
    vec3 tint = mix(vec3(1.0, 0.25, 0.18), vec3(0.35, 1.0, 0.35), vMark.y);
    float fade = 1.0 - smoothstep(8.5, 10.0, d);
    colour = vec4(mix(tint, vec3(1.0), ring * 0.35), vMark.x * fade * max(ring, max(glow, inside)));
}
