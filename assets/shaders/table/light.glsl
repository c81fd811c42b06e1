// Included at the start of every shader of the table: this frame's data, the lamps, the reflections of the room,
// and the conversion from light to screen colours.
layout(std140) uniform Frame {
    mat4 viewProj;
    mat4 toWorld;      // inverse of viewProj
    vec4 eye;          // 3D view: position of the camera, w 1; 2D view: direction to it, w 0
    vec4 lamp;         // middle of the row of three lamps
    vec4 cloth;        // linear colour
    vec4 woodDark;
    vec4 woodLight;
    vec4 ball[16];     // centre; w 0 hides the ball
    vec4 turn[16];     // rotation
    vec4 paint[16];    // linear colour; w: number of the ball
    ivec4 close[32];   // up to eight neighbours of each ball, nearest first, then -1
};

const vec3 LAMP = vec3(1.0, 0.94, 0.84);
const float EXPOSURE = 1.25;
const float GAP = 66.0;                          // between lamps, along z

vec3 toEye(vec3 p) { return normalize(eye.xyz - p * eye.w); }

float fresnel(float facing) {                    // lacquer and resin reflect 4 % of the light from ahead
    float f = 1.0 - clamp(facing, 0.0, 1.0), f2 = f * f;
    return 0.04 + 0.96 * f2 * f2 * f;
}

// Brightness of the light on a level surface: three overlapping circles, one for each lamp.
float pool(vec2 p) {
    vec3 z = vec3(p.y) - vec3(-GAP, 0.0, GAP);
    vec3 f = 1.0 / (1.0 + (p.x * p.x + z * z) / 5000.0);
    return dot(f, f) * 0.68;
}

// Diffuse light on any surface, from the lamps and the room. The three lamps count as one long lamp.
vec3 lit(vec3 p, vec3 n) {
    vec3 l = normalize(vec3(lamp.x, lamp.y, clamp(p.z + lamp.z, -GAP, GAP)) - p);
    float wrap = dot(n, l) * 0.5 + 0.5, direct = wrap * wrap * wrap;      // a long lamp has no hard shadow edge
    vec3 above = vec3(0.12, 0.13, 0.15), below = cloth.rgb * 1.5;
    return pool(p.xz) * (LAMP * direct * 1.25 + mix(below, above, n.y * 0.5 + 0.5));
}

#ifdef FRAGMENT
// What a mirror at p reflects from direction r: lamps and walls above, the table below. soft: blur of the lamps.
vec3 room(vec3 p, vec3 r, float soft) {
    vec3 above = mix(vec3(0.13, 0.070, 0.032), vec3(0.016, 0.009, 0.016), smoothstep(0.0, 0.5, r.y));
    if (eye.w > 0.5) {                           // three lamps: rectangles with round corners
        vec2 q = p.xz + r.xz * ((lamp.y - p.y) / max(r.y, 0.03)) - lamp.xz;
        q.y -= GAP * clamp(floor(q.y / GAP + 0.5), -1.0, 1.0);
        vec2 d = abs(q) - vec2(12.0, 23.0);
        float edge = length(max(d, 0.0)) + min(max(d.x, d.y), 0.0) - 4.0;
        float w = soft + 0.7 * fwidth(edge);
        float thin = 16.0 / (16.0 + w);          // a blurred lamp is less bright
        above += LAMP * (60.0 * thin * thin * (1.0 - smoothstep(-w, w, edge)) + 4.0 * exp(-max(edge, 0.0) * 0.055));
    } else {                                     // 2D view: one lamp, whose reflection is beside the numbers
        above += LAMP * 45.0 * exp2(24.0 * dot(r, vec3(-0.84, 0.10, -0.54)) - 24.0);
    }

    float t = max(p.y - 0.19, 0.0) / max(-r.y, 0.03);
    vec2 h = abs(p.xz + r.xz * t);
    float rail = max(h.x - 50.0, h.y - 99.5);
    vec3 below = mix(cloth.rgb, woodLight.rgb * 0.5, smoothstep(0.0, 5.0, rail));
    below *= pool(h) * 1.3 * t / (t + 2.5) * (1.0 - smoothstep(17.0, 19.0, rail));
    return mix(below, above, smoothstep(-0.04, 0.04, r.y));
}

// Tone mapping curve that includes the screen's gamma, and half a colour step of noise against banding.
vec4 screen(vec3 c) {
    c = max(c * EXPOSURE - 0.004, 0.0);
    c = c * (6.2 * c + 0.5) / (c * (6.2 * c + 1.7) + 0.06);
    float noise = fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    return vec4(c + (fract(noise + vec3(0.0, 0.33, 0.67)) - 0.5) / 255.0, 1.0);
}
#endif
