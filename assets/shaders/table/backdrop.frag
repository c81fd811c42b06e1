// The kept picture of the table, pixel for pixel.
uniform sampler2D picture;
uniform int margin;  // below the surface
out vec4 colour;

void main() { colour = texelFetch(picture, ivec2(gl_FragCoord.xy) - ivec2(0, margin), 0); }
