// The cue. The distance from the tip decides what is painted.
in vec3 vPlace, vNormal, vSurface;               // vSurface: x distance from the tip, y position around the cue, 0..1
uniform sampler2D grain;
uniform vec3 inlay, sleeve, wrap, shaft, accent, metal;    // colours that differ from cue to cue
uniform ivec3 ornaments;                         // pattern numbers of the front part, the grip and the butt
uniform float spears, jewels;
out vec4 colour;

float band(float s, float from, float to) {
    float e = fwidth(s) * 0.7 + 0.001;
    return smoothstep(from - e, from + e, s) * (1.0 - smoothstep(to - e, to + e, s));
}

// The patterns that tools/tableart draws on the cue's images. p: position in a cell of 1 x 1, x toward the tip.
// Returns a distance to the edge of the shape, below 0 inside.
float shape(int kind, vec2 p) {
    vec2 a = abs(p);
    switch (kind) {
    case 1: return a.x * 0.87 + a.y - 0.4;                               // diamonds
    case 2: return length(p) - 0.3;                                      // dots
    case 3: return a.x - 0.15;                                           // rings
    case 4: return p.x * p.y > 0.0 ? -min(a.x, a.y) : min(a.x, a.y);     // checks
    case 5: return abs(p.x + a.y - 0.325) - 0.175;                       // chevrons
    case 6: return abs(fract(p.x + p.y) - 0.5) - 0.25;                   // spiral
    case 7: return min(abs(p.x - p.y), abs(p.x + p.y)) - 0.1;            // net
    case 8: return sqrt(a.x) + sqrt(a.y) - 0.7;                          // stars
    case 9: return abs(p.y - 0.22 * sin(p.x * 6.2832)) - 0.13;           // waves
    case 10: return a.y - 0.32 * sin(3.1416 * pow(p.x + 0.5, 0.6));      // leaves
    case 11: return a.y - 0.5 * (0.5 - p.x);                             // teeth
    }
    return 1.0;
}

float ornament(int kind, float s, float from, float to, float rows) {
    vec2 p = vec2((to - s) / (to - from) * rows, vSurface.y * 4.0 + 0.5);
    float e = (fwidth(s) / (to - from) * rows + 0.02) * 0.7, here = band(s, from, to);
    bool staggered = kind == 1 || kind == 2 || kind == 8 || kind == 10;
    if (staggered) p.y += 0.5 * mod(floor(p.x), 2.0);
    return kind == 0 ? 0.0 : here * (1.0 - smoothstep(-e, e, shape(kind, fract(p) - 0.5)));
}

void main() {
    float s = vSurface.x, around = abs(fract(vSurface.y * max(spears, 1.0)) - 0.5) * 2.0;
    vec3 g = texture(grain, vec2(s / 40.0, vSurface.y * 0.5)).xyz;
    vec3 c = shaft * mix(vec3(0.66, 0.60, 0.52), vec3(0.88), g.x) * (0.8 + 0.2 * g.y);   // maple
    vec3 dark = sleeve * (0.5 + 0.9 * g.x), pearl = vec3(0.75, 0.70, 0.60), bright = inlay * (0.6 + 0.6 * g.x);

    // A player who looks along the cue sees little of its butt. So the part behind the tip has the same colours.
    float nose = 6.0 + 1.1 * spears;             // longer on better cues
    vec4 part = s < 40.0    ? vec4(ornaments.z, 3.4, nose, max(spears + 1.0, 2.0))    // ornament, from, to, rows
                : s < 106.0 ? vec4(ornaments.x, 80.6, 105.4, 7.0)
                : s < 128.0 ? vec4(ornaments.y, 106.2, 127.8, 6.0)
                            : vec4(ornaments.z, 128.6, 141.0, 4.0);
    float inlaid = ornament(int(part.x), s, part.y, part.z, part.w);
    c = mix(c, mix(dark, bright, inlaid), band(s, 2.6, nose));

    float points = spears > 0.5 ? s - 84.0 - 19.0 * around : -40.0;    // inlaid spears; plain cues have none
    float e = fwidth(points) * 0.7 + 0.01;
    vec3 fore = mix(dark, spears > 0.5 ? accent : bright, inlaid);
    fore = mix(fore, pearl, smoothstep(-e, e, points + 0.9));
    fore = mix(fore, bright, smoothstep(-e, e, points));
    fore = mix(fore, accent, smoothstep(-e, e, points - 9.0) * step(3.5, spears));
    c = mix(c, fore, band(s, 80.0, 106.0));

    float thread = 0.5 + 0.5 * sin(s * 18.0);
    vec3 grip = mix(mix(wrap * 0.35, wrap, thread * g.y), accent * (0.6 + 0.4 * thread), inlaid);
    c = mix(c, grip, band(s, 106.0, 128.0));
    c = mix(c, mix(dark, bright, inlaid), band(s, 128.0, 143.0));

    // Metal rings. On the best cues they are wider, and have jewels.
    vec4 far = abs(s - vec4(nose, 79.9, 105.9, 128.2));
    float near = min(min(far.x, far.y), min(far.z, far.w));
    float wide = s < 40.0 ? 0.4 + 0.5 * jewels : 0.65 + 0.85 * jewels;
    float ring = 1.0 - smoothstep(-0.05, 0.05 + fwidth(s), near - wide);
    ring = max(ring, max(band(s, 2.6, 3.2), band(s, 141.0, 147.6)));
    c = mix(c, metal, ring);
    vec2 stone = vec2(near / wide, (0.5 - abs(fract(vSurface.y * 6.0) - 0.5)) * 2.6);
    float gem = jewels * (1.0 - smoothstep(0.65, 0.85, length(stone)));
    c = mix(c, accent * (0.5 + 1.6 * step(stone.x, stone.y)), gem);
    c = mix(c, vec3(0.015), band(s, 147.6, 150.0));
    c = mix(c, vec3(0.80, 0.78, 0.72), band(s, 0.5, 2.6));
    c = mix(c, vec3(0.03, 0.16, 0.36), band(s, -1.0, 0.5));

    vec3 n = normalize(vNormal), v = toEye(vPlace);
    c *= 0.55 + 0.45 * dot(n, v);                // darker edges, so that the cue looks round
    float gloss = 1.0 - band(s, 106.2, 127.8) * (1.0 - ring) - band(s, -1.0, 0.5);
    vec3 p = vPlace;
    p.xz = clamp(p.xz, vec2(-60.0, -95.0), vec2(60.0, 95.0));    // the butt is lit as if it were above the table
    vec3 mirrored = room(vPlace, reflect(-v, n), 6.0);
    vec3 shine = mix(vec3(fresnel(dot(n, v)) * gloss), mix(metal, accent + 0.1, gem) * 0.3, ring);
    colour = screen(lit(p, n) * c + mirrored * shine);
}
