// Brightens the area where the cue ball may lie for the break. The side without a cushion has a bright edge.
in vec2 vPlace;
uniform vec4 area, tint;
out vec4 colour;

void main() {
    float line = abs(vPlace.y - area.w + 0.35), e = fwidth(vPlace.y);
    float edge = 1.0 - smoothstep(0.25, 0.25 + e, line);
    colour = vec4(tint.rgb, tint.a * mix(0.16, 0.75, edge));
}
