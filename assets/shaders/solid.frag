// A solid shape of wood, brass, lacquer or resin in the light of the hall's lamps: see SolidRenderer.
in vec3 vPlace, vNormal, vInside;
in float vShade;
uniform vec4 tint;
uniform vec4 finish;                             // gloss, metal, grain, glow
out vec4 colour;

float hash(vec3 p) { return fract(sin(dot(p, vec3(12.9898, 78.233, 37.719))) * 43758.5453); }
float noise(vec3 p) {
    vec3 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    vec4 a = vec4(hash(i), hash(i + vec3(1, 0, 0)), hash(i + vec3(0, 1, 0)), hash(i + vec3(1, 1, 0)));
    vec4 b = vec4(hash(i + vec3(0, 0, 1)), hash(i + vec3(1, 0, 1)), hash(i + vec3(0, 1, 1)), hash(i + vec3(1)));
    vec4 c = mix(a, b, f.z);
    vec2 d = mix(c.xz, c.yw, f.x);
    return mix(d.x, d.y, f.y);
}

void main() {
    float gloss = finish.x, metal = finish.y;
    vec3 v = toEye(vPlace), n = normalize(vNormal);
    if (dot(n, v) < 0.0) n = -n;                 // both sides of a triangle are visible
    vec3 base = tint.rgb * tint.rgb;             // from screen to linear colour
    if (finish.z > 0.0) {
        float size = finish.z;
        float rings = length(vInside.xz + vec2(1.7, 0.6) / size) * 9.0 * size;
        rings += 1.6 * noise(vInside * vec3(3.0, 0.5, 3.0) * size);
        float pores = noise(vInside * vec3(70.0, 3.0, 70.0) * size);
        base *= (0.72 + 0.4 * smoothstep(0.1, 0.9, abs(fract(rings) * 2.0 - 1.0))) * (0.85 + 0.25 * pores);
    }
    vec3 mirror = mix(vec3(fresnel(dot(n, v))), base * 1.5, metal) * mix(gloss, 1.0, metal);
    vec3 c = base * lit(vPlace, n) * (1.0 - 0.75 * metal) + room(vPlace, reflect(-v, n), 20.0 * (1.0 - gloss)) * mirror;
    c = mix(c * vShade, vec3(1.6), finish.w);
    colour = vec4(screen(c).rgb, tint.a);
}
