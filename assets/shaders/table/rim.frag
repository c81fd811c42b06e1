// The brushed metal around the pockets, with bright and dark sectors.
in vec3 vPlace, vNormal, vSurface;               // vSurface.xy: away from the pocket's middle
uniform vec3 metal;                             // brass or steel
out vec4 colour;

void main() {
    vec3 n = normalize(vNormal), v = toEye(vPlace);
    float soft = 12.0 + 250.0 * length(fwidth(n));       // strongly curved parts must not glitter
    float sector = dot(normalize(vSurface.xy), vec2(0.80, -0.60));
    sector = 0.30 + 0.95 * sector * sector * sector * sector;
    vec3 gloss = room(vPlace, reflect(-v, n), soft);
    vec3 c = metal * (gloss / (1.0 + 0.4 * gloss) * 0.5 + lit(vPlace, n) * 0.5 * sector);
    colour = screen(c * vSurface.z);
}
