// When a ball has fallen into a pocket, two sparks run along the metal, from its ends to its middle.
in vec2 vPlace;
flat in vec2 vMiddle, vMark;                     // vMark: x time left, from 1 to 0; y radius of the metal
out vec4 colour;

void main() {
    bool corner = vMark.y > 6.0;
    float d = length(vPlace), off = d - vMark.y, left = vMark.x;
    float back = dot(vPlace / d, corner ? sign(vMiddle) * 0.7071 : vec2(sign(vMiddle.x), 0.0));
    float mouth = corner ? -0.5 : 0.2;           // where the metal ends
    float spark = back - mix(1.1, mouth, left * left);
    float ring = exp(-off * off * 1.6) * (0.4 + exp(-spark * spark * 14.0)), halo = exp(-abs(off) * 0.9) * 0.3;
    float edge = (1.0 - smoothstep(8.0, 10.0, d)) * smoothstep(mouth - 0.15, mouth + 0.1, back);
    colour = vec4(vec3(1.0, 0.72, 0.30) * (ring + halo) * edge * left * (2.0 - left), 1.0);
}
