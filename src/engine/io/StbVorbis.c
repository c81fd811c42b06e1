/* The Ogg Vorbis decoder; its calls are declared by the same file with STB_VORBIS_HEADER_ONLY. */
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#include <stb/stb_vorbis.h>
