// The cue: everything is painted by the distance from the tip.
in vec3 vPlace, vNormal, vSurface;               // x from the tip, y round the cue 0..1
uniform sampler2D grain;
uniform vec3 inlay, sleeve, wrap, shaft;         // what differs from cue to cue
uniform float spears;
out vec4 colour;

float band(float s, float from, float to) {
    float e = fwidth(s) * 0.7 + 0.001;
    return smoothstep(from - e, from + e, s) * (1.0 - smoothstep(to - e, to + e, s));
}

void main() {
    float s = vSurface.x, around = abs(fract(vSurface.y * max(spears, 1.0)) - 0.5) * 2.0;
    vec3 g = texture(grain, vec2(s / 40.0, vSurface.y * 0.5)).xyz;
    vec3 c = shaft * mix(vec3(0.66, 0.60, 0.52), vec3(0.88), g.x) * (0.8 + 0.2 * g.y);   // maple
    vec3 dark = sleeve * (0.5 + 0.9 * g.x);
    float points = spears > 0.5 ? s - 84.0 - 19.0 * around : -20.0;    // inlaid spears; plain cues have none
    float e = fwidth(points) * 0.7 + 0.01;
    vec3 fore = mix(dark, vec3(0.75, 0.70, 0.60), smoothstep(-e, e, points + 0.9));
    fore = mix(fore, inlay * (0.5 + 0.7 * g.x), smoothstep(-e, e, points));
    c = mix(c, fore, band(s, 80.0, 106.0));
    float thread = 0.5 + 0.5 * sin(s * 18.0);
    c = mix(c, mix(wrap * 0.35, wrap, thread * g.y), band(s, 106.0, 128.0));
    c = mix(c, dark, band(s, 128.0, 143.0));
    float ring = band(s, 79.2, 80.6) + band(s, 105.4, 106.2) + band(s, 127.8, 128.6) + band(s, 141.0, 142.0);
    c = mix(c, vec3(0.75, 0.70, 0.60), ring);
    c = mix(c, vec3(0.015), band(s, 143.0, 150.0));
    c = mix(c, vec3(0.80, 0.78, 0.72), band(s, 0.5, 2.6));
    c = mix(c, vec3(0.03, 0.16, 0.36), band(s, -1.0, 0.5));

    vec3 n = normalize(vNormal), v = toEye(vPlace);
    c *= 0.55 + 0.45 * dot(n, v);                // rounder than the light alone makes it
    float gloss = 1.0 - band(s, 106.2, 127.8) - band(s, -1.0, 0.5);
    vec3 p = vPlace;
    p.xz = clamp(p.xz, vec2(-60.0, -95.0), vec2(60.0, 95.0));    // the butt is in the light, too
    colour = screen(lit(p, n) * c + room(vPlace, reflect(-v, n), 6.0) * fresnel(dot(n, v)) * gloss);
}
