// Used when only the depth is drawn.
out vec4 colour;

void main() { colour = vec4(0.0); }
