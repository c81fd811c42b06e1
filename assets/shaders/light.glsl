// Common functions for shaders of single objects, such as a wheel or a box: light, reflections, and the conversion to
// screen colours. The shaders of the pool table use table/light.glsl instead.
uniform mat4 viewProj;
uniform vec4 eye;                                // position of the camera, w 1; or the direction to it, w 0
uniform vec3 lamp;                               // direction to the lamp

vec3 toEye(vec3 p) { return normalize(eye.xyz - p * eye.w); }

float fresnel(float facing) {
    float f = 1.0 - clamp(facing, 0.0, 1.0), f2 = f * f;
    return 0.04 + 0.5 * f2 * f2 * f;
}

vec3 lit(vec3 p, vec3 n) {
    float wrap = dot(n, lamp) * 0.5 + 0.5;
    return vec3(1.0, 0.95, 0.87) * wrap * wrap * 1.25 + mix(vec3(0.10, 0.07, 0.06), vec3(0.16, 0.17, 0.22), n.y * 0.5 + 0.5);
}

#ifdef FRAGMENT
// Returns what a surface at p reflects from the direction r: a warm, dark room with three bright panels above.
// `soft`: 0 for a mirror, 20 for cloth.
vec3 room(vec3 p, vec3 r, float soft) {
    float blur = soft / 20.0;
    vec3 wall = mix(vec3(0.10, 0.055, 0.03), vec3(0.02, 0.014, 0.03), smoothstep(-0.2, 0.7, r.y));
    float along = dot(r, normalize(cross(lamp, vec3(0.0, 1.0, 0.0)) + vec3(1e-4)));
    float lamps = abs(fract(along * 2.2 + 0.5) - 0.5);
    float panel = smoothstep(0.80 - blur, 0.93 + blur * 0.1, dot(r, lamp) + 0.05 * lamps);
    return wall + vec3(1.0, 0.93, 0.82) * (panel * (2.6 - 2.0 * blur) + 0.35 * max(dot(r, lamp), 0.0));
}

vec4 screen(vec3 c) {
    c = c * (1.0 + c * 0.35) / (1.0 + c);        // bright objects keep their colour
    return vec4(sqrt(clamp(c * 1.25, 0.0, 1.0)), 1.0);
}
#endif
