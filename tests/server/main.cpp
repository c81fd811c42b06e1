#include <cstdio>
#include <cstdlib>
#include <exception>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "server/house/Faults.h"
#include "server/house/House.h"
#include "server/line/GameServer.h"

/// feltmoor-server --data DIR [--port N] [--seed N] [fault ...]: the house on this machine, until it is
/// stopped. Says first where it listens, and then in its log what it is asked. Prices and prizes come from
/// the game's own tables.
int main(int argc, char** argv) try {
  House::Setup setup;
  int port = 0;
  std::vector<std::string> fault;
  for (int i = 1; i < argc; ++i) {
    const std::string option = argv[i];
    const char* value = i + 1 < argc ? argv[i + 1] : "";
    if (option == "--data")
      setup.folder = value, ++i;
    else if (option == "--port")
      port = std::atoi(value), ++i;
    else if (option == "--seed")
      setup.seed = uint32_t(std::atoi(value)), ++i;
    else
      fault.push_back(option);
  }
  if (setup.folder.empty()) throw std::invalid_argument("--data DIR is missing: where are the players kept?");
  setDataFolder(setup.folder);
  GameData::Load();

  GameServer line{uint16_t(port)};
  House house(setup);
  if (!Misbehave(house, line, fault)) throw std::invalid_argument("what fault is that?");
  line.onFrame = [](int code, int64_t, const std::string& body) {
    if (code != 23) std::fprintf(stderr, "%d, %zu bytes\n", code, body.size());
  };
  house.Open(line);
  std::printf("127.0.0.1:%d\n", line.Port());
  std::fflush(stdout);
  line.Run();
} catch (const std::exception& wrong) {
  std::fprintf(stderr, "%s\n", wrong.what());
  return 2;
}
