// Wood, brass, lacquer and resin under the hall's lamps.
in vec3 vPlace, vNormal, vInside;
in float vShade;
uniform vec4 eye;                                // w 0: the direction to it
uniform vec3 lamp;                               // direction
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

// What it mirrors: a warm dark room, three bright panels above.
vec3 room(vec3 r, float soft) {
    vec3 wall = mix(vec3(0.10, 0.055, 0.03), vec3(0.02, 0.014, 0.03), smoothstep(-0.2, 0.7, r.y));
    float along = dot(r, normalize(cross(lamp, vec3(0.0, 1.0, 0.0)) + vec3(1e-4)));
    float lamps = abs(fract(along * 2.2 + 0.5) - 0.5);
    float panel = smoothstep(0.80 - soft, 0.93 + soft * 0.1, dot(r, lamp) + 0.05 * lamps);
    return wall + vec3(1.0, 0.93, 0.82) * (panel * (2.6 - 2.0 * soft) + 0.35 * max(dot(r, lamp), 0.0));
}

void main() {
    float gloss = finish.x, metal = finish.y;
    vec3 v = normalize(eye.xyz - vPlace * eye.w), n = normalize(vNormal);
    if (dot(n, v) < 0.0) n = -n;                 // both sides are seen
    vec3 base = tint.rgb * tint.rgb;             // as light
    if (finish.z > 0.0) {
        float size = finish.z;
        float rings = length(vInside.xz + vec2(1.7, 0.6) / size) * 9.0 * size;
        rings += 1.6 * noise(vInside * vec3(3.0, 0.5, 3.0) * size);
        float pores = noise(vInside * vec3(70.0, 3.0, 70.0) * size);
        base *= (0.72 + 0.4 * smoothstep(0.1, 0.9, abs(fract(rings) * 2.0 - 1.0))) * (0.85 + 0.25 * pores);
    }
    float wrap = dot(n, lamp) * 0.5 + 0.5;
    vec3 light = vec3(1.0, 0.95, 0.87) * wrap * wrap * 1.25 + mix(vec3(0.10, 0.07, 0.06), vec3(0.16, 0.17, 0.22), n.y * 0.5 + 0.5);
    float f = 1.0 - clamp(dot(n, v), 0.0, 1.0);
    vec3 mirror = mix(vec3(0.04 + 0.5 * f * f * f * f * f), base * 1.5, metal) * mix(gloss, 1.0, metal);
    vec3 c = base * light * (1.0 - 0.75 * metal) + room(reflect(-v, n), 1.0 - gloss) * mirror;
    c = mix(c * vShade, vec3(1.6), finish.w);
    c = c * (1.0 + c * 0.35) / (1.0 + c);        // bright things keep their colour
    colour = vec4(sqrt(clamp(c * 1.25, 0.0, 1.0)), tint.a);
}
