#include <cstdio>
#include <stdexcept>

#include "engine/play/App.h"
#include "engine/play/Stage.h"

int main(int argc, char** argv) {
  try {
    return runApp(readOptions(argc, argv), [] {}, [] { showLayout("demo/Widgets", true); });
  } catch (const std::invalid_argument& wrong) {
    std::fprintf(stderr, "%s\n", wrong.what());
    return 2;
  }
}
