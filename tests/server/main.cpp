#include <cstdio>
#include <cstdlib>
#include <exception>
#include <iostream>
#include <regex>
#include <thread>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "server/core/TestServer.h"
#include "server/net/ServerSocket.h"
#include "support/HttpsServer.h"

namespace {

/// Executes a line from the standard input. The command's answer is printed to the standard error output. A
/// game's script sends "@ID COMMAND", with the id of its player, and reads one line from the standard output:
/// "ok" or an error. "-35" means that the script's game is another 35 ms behind real time, because the
/// machine is busy. So the server's clock stops for 35 ms.
void ExecuteLine(TestServer& server, const std::string& line) {
  if (line.starts_with('-')) return ServerTime::Pause(std::chrono::milliseconds(std::atoi(line.c_str() + 1)));
  const bool isScript = line.starts_with('@');
  const size_t commandStart = isScript ? std::min(line.find(' '), line.size()) : 0;
  const std::string playerId = isScript ? line.substr(1, commandStart - 1) : "";
  std::string answer, error;
  try {
    answer = server.Execute(line.substr(commandStart), playerId);
  } catch (const std::exception& exception) {
    error = exception.what();
  }
  std::fprintf(stderr, "%s%s\n", answer.c_str(), error.c_str());
  if (isScript) std::cout << (error.empty() ? "ok" : error) << std::endl;
}

/// The name and content of a message for the log, without tokens.
std::string LogText(const google::protobuf::Message* message) {
  if (!message) return "is not handled by this server";
  static const std::regex kSecret("(token: )\"[^\"]*\"");
  constexpr size_t kMaxCharacters = 1000;  // many answers contain the player's whole record
  const std::string content = std::regex_replace(message->ShortDebugString(), kSecret, "$1...");
  return message->GetDescriptor()->name() + " " + content.substr(0, kMaxCharacters);
}

/// Returns noon (UTC) of a day such as "2026-12-16", in Unix ms.
int64_t NoonOf(const char* text) {
  using namespace std::chrono;
  int y = 0;
  unsigned m = 0, d = 0;
  std::sscanf(text, "%d-%u-%u", &y, &m, &d);
  const year_month_day date = year(y) / month(m) / day(d);
  if (!date.ok()) throw std::invalid_argument("--date needs a day such as 2026-12-16");
  return sys_days(date).time_since_epoch() / milliseconds(1) + ServerClock::kDay / 2;
}

}  // namespace

/// feltmoor-server --data DIR [--port N] [--seed N] [--pace N] [--date DAY] [--log FILE] [COMMAND]: runs the
/// test server until it is stopped. It first prints the options with which a game connects to it. Then it
/// reads commands, one per line; "help" lists them. `--pace 2` runs the server's clock at twice the speed.
/// With `--date 2026-12-16`, a new server starts at noon of this day, not at the machine's time. The log
/// contains the messages between the games and the server. Prices and prizes come from the game's own tables.
int main(int argc, char** argv) try {
  // Without this, the thread that waits for the next command would lock the standard input, and the process
  // could not exit.
  std::ios::sync_with_stdio(false);
  TestServer::Setup setup{.hasActiveBots = true};
  int port = 0;
  double pace = 1;
  std::string firstCommand;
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
    else if (option == "--date")
      setup.start = NoonOf(value), ++i;
    else if (option == "--log")
      log = std::fopen(value, "w"), ++i;
    else
      firstCommand += option + " ";
  }
  if (setup.folder.empty()) throw std::invalid_argument("--data DIR is missing: the folder for the accounts");
  setDataFolder(setup.folder);
  GameData::Load();

  ServerSocket socket{uint16_t(port)};
  TestServer server(setup);
  server.clock.speed = pace;
  server.AcceptGames(socket);
  HttpsServer web([&](const HttpsServer::Request& request) {
    TestServer::WebPage page;
    socket.InvokeAndWait([&] { page = server.GetPage({request.method, request.path, request.body}); });
    return HttpsServer::Answer{.body = page.body, .status = page.status, .hangs = page.hangs};
  });
  server.webAddress = web.Url("");
  server.Execute(firstCommand);
  if (log) {
    std::setvbuf(log, nullptr, _IOLBF, 0);
    server.onMessage = [log](char direction, int code, const google::protobuf::Message* message) {
      const bool isHeartbeat = code == CodeOf<CCHeartbeatRequest> || code == CodeOf<CCHeartbeatResponse>;
      if (!isHeartbeat) std::fprintf(log, "%c %d %s\n", direction, code, LogText(message).c_str());
    };
  }
  std::cout << "--server 127.0.0.1:" << socket.Port() << " --web " << server.webAddress << " --authority "
            << web.Authority() << std::endl;
  std::thread([&] {
    for (std::string input; std::getline(std::cin, input);)
      socket.InvokeAndWait([&] { ExecuteLine(server, input); });
  }).detach();
  socket.StopAtSignal();
  socket.Run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 2;
}
