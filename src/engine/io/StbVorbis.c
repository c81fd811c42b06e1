/* Compiles the Ogg Vorbis decoder. Sound.cpp includes only the declarations of the same file. */
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#include <stb/stb_vorbis.h>
