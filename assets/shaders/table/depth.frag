// Only says how far away things are.
out vec4 colour;

void main() { colour = vec4(0.0); }
