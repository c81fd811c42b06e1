#include <cstdio>
#include <cstdlib>
#include <exception>
#include <iostream>
#include <regex>
#include <thread>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "server/house/TestServer.h"
#include "server/line/ServerSocket.h"
#include "support/HttpsServer.h"

namespace {

/// Executes a line from the standard input. The answer is printed to the standard error output. A game's
/// script sends "@ID LINE", with the id of its player, and reads one line from the standard output: "ok" or
/// an error. "-35" means that the script's game has lost 35 ms.
void Obey(TestServer& server, const std::string& line) {
  if (line.starts_with('-')) return ServerTime::Lose(std::chrono::milliseconds(std::atoi(line.c_str() + 1)));
  const bool isScript = line.starts_with('@');
  const size_t space = isScript ? std::min(line.find(' '), line.size()) : 0;
  const std::string player = isScript ? line.substr(1, space - 1) : "";
  std::string answer, wrong;
  try {
    answer = server.Execute(line.substr(space), player);
  } catch (const std::exception& reason) {
    wrong = reason.what();
  }
  std::fprintf(stderr, "%s%s\n", answer.c_str(), wrong.c_str());
  if (isScript) std::cout << (wrong.empty() ? "ok" : wrong) << std::endl;
}

/// The name and content of a message for the log, without tokens.
std::string Told(const google::protobuf::Message* message) {
  if (!message) return "has no answer here";
  static const std::regex kSecret("(token: )\"[^\"]*\"");
  constexpr size_t kEnough = 1000;  // characters; many answers contain the player's whole record
  const std::string content = std::regex_replace(message->ShortDebugString(), kSecret, "$1...");
  return message->GetDescriptor()->name() + " " + content.substr(0, kEnough);
}

}  // namespace

/// feltmoor-server --data DIR [--port N] [--seed N] [--pace N] [--log FILE] [ORDER]: runs the test server
/// until it is stopped. It first prints the options with which a game connects to it. Then it reads commands,
/// one per line; "help" lists them. The log contains the messages between the games and the server. Prices
/// and prizes come from the game's own tables.
int main(int argc, char** argv) try {
  // Without this, the thread that waits for the next command would lock the standard input, and the process
  // could not exit
  std::ios::sync_with_stdio(false);
  TestServer::Setup setup{.hasPeople = true};
  int port = 0;
  double pace = 1;
  std::string order;
  FILE* log = nullptr;
  for (int i = 1; i < argc; ++i) {
    const std::string option = argv[i];
    const char* value = i + 1 < argc ? argv[i + 1] : "";
    if (option == "--data")
      setup.folder = value, ++i;
    else if (option == "--port")
      port = std::atoi(value), ++i;
    else if (option == "--seed")
      setup.seed = uint32_t(std::atoi(value)), ++i;
    else if (option == "--pace")
      pace = std::atof(value), ++i;
    else if (option == "--log")
      log = std::fopen(value, "w"), ++i;
    else
      order += option + " ";
  }
  if (setup.folder.empty()) throw std::invalid_argument("--data DIR is missing: where are the players kept?");
  setDataFolder(setup.folder);
  GameData::Load();

  ServerSocket line{uint16_t(port)};
  TestServer server(setup);
  server.clock.speed = pace;
  server.Open(line);
  HttpsServer web([&](const HttpsServer::Request& request) {
    TestServer::Page page;
    line.Do([&] { page = server.Show({request.method, request.path, request.body}); });
    return HttpsServer::Answer{page.body, page.status, 0, page.hangs};
  });
  server.webAddress = web.Url("");
  server.Execute(order);
  if (log) {
    std::setvbuf(log, nullptr, _IOLBF, 0);
    server.onMessage = [log](char way, int code, const google::protobuf::Message* message) {
      if (code % 100 != 23)
        std::fprintf(log, "%c %d %s\n", way, code, Told(message).c_str());  // without the heartbeat
    };
  }
  std::cout << "--server 127.0.0.1:" << line.Port() << " --web " << server.webAddress << " --authority "
            << web.Authority() << std::endl;
  std::thread([&] {
    for (std::string order; std::getline(std::cin, order);) line.Do([&] { Obey(server, order); });
  }).detach();
  line.StopAtSignal();
  line.Run();
} catch (const std::exception& wrong) {
  std::fprintf(stderr, "%s\n", wrong.what());
  return 2;
}
