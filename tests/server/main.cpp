#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "server/Answers.h"

/// feltmoor-server [port]: plays the game server on this machine until it is stopped. It reads the game's own
/// tables for prices and prizes, and forgets all players at its end.
int main(int argc, char** argv) {
  const int port = argc > 1 ? std::atoi(argv[1]) : 5678;
  setDataFolder(std::filesystem::temp_directory_path() / "feltmoor-server");
  GameData::Load();
  GameServer server{uint16_t(port)};
  Accounts accounts;
  AnswerAll(server, accounts);
  server.onMessage = [](int code, int64_t, const std::string& body) {
    if (code != 23) std::printf("%d, %zu bytes\n", code, body.size()), std::fflush(stdout);
  };
  std::printf("listening on 127.0.0.1:%d\n", server.Port()), std::fflush(stdout);
  server.Run();
}
