// A line with soft edges and a soft start.
in vec2 vPlace, vStrip;
flat in vec4 vTint;
out vec4 colour;

void main() {
    float side = 1.0 - smoothstep(0.45, 1.0, abs(vStrip.y));
    colour = vec4(vTint.rgb, vTint.a * side * smoothstep(0.0, 0.8, vStrip.x));
}
