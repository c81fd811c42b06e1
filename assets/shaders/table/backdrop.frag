// Draws the kept image of the table, pixel for pixel.
uniform sampler2D picture;
uniform int barHeight;  // pixels of the dark bar below the drawing surface
out vec4 colour;

void main() { colour = texelFetch(picture, ivec2(gl_FragCoord.xy) - ivec2(0, barHeight), 0); }
