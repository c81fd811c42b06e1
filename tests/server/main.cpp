#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "net/ApiCode.h"
#include "server/Answers.h"
#include "server/Faults.h"

/// feltmoor-server [port [fault ...]]: the game's server on this machine, until it is stopped; see Faults.h.
/// Says first where it listens, and then in its log what it is asked. Prices and prizes come from the game's
/// own tables; players are forgotten at the end.
int main(int argc, char** argv) {
  setDataFolder(std::filesystem::temp_directory_path() / "feltmoor-server");
  GameData::Load();
  GameServer server(uint16_t(argc > 1 ? std::atoi(argv[1]) : 5678));
  Accounts accounts;
  AnswerAll(server, accounts);
  if (!Misbehave(server, {argv + std::min(argc, 2), argv + argc})) {
    std::fprintf(stderr, "what fault is that?\n");
    return 2;
  }
  server.onMessage = [](int code, int64_t, const std::string& body) {
    if (code != ApiCode::API_HEART_BEAT_REQUEST) std::fprintf(stderr, "%d, %zu bytes\n", code, body.size());
  };
  std::printf("127.0.0.1:%d\n", server.Port());
  std::fflush(stdout);
  server.Run();
}
