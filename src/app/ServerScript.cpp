#include "app/ServerScript.h"

#include <poll.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>
#include <stdexcept>

#include "app/SettleScript.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "engine/play/Script.h"

namespace {

/// The pipes to and from the test server.
struct ServerPipe {
  int in = -1, out = -1;    // file descriptors
  bool isPausable = false;  // the server can stop its clock, see PauseServer
  bool isLocked = false;    // this game waits for an answer
  std::string received;     // bytes that `ReadLine` has not returned yet

  /// Two games can share a test server. While one game waits for an answer, the other game's commands wait.
  bool Lock() {
    if (!isLocked) isLocked = flock(in, LOCK_EX | LOCK_NB) == 0;
    return isLocked;
  }
  void Unlock() { isLocked = flock(in, LOCK_UN) != 0; }

  /// Sends a command about this game's player: "@ID COMMAND".
  void SendCommand(const std::string& line) const {
    if (!Write("@" + GameData::Instance().playerData.id + " " + line + "\n"))
      throw std::runtime_error("the test server has ended");
  }
  bool Write(const std::string& text) const {
    return write(out, text.data(), text.size()) == ssize_t(text.size());
  }
  /// Reads the server's next line. Returns false if no complete line has arrived yet.
  bool ReadLine(std::string& line) {
    pollfd ready{in, POLLIN, 0};
    while (poll(&ready, /*nfds=*/1, /*timeout=*/0) > 0) {
      char buffer[256];
      const ssize_t size = read(in, buffer, sizeof buffer);
      if (size <= 0) throw std::runtime_error("the test server has ended");
      received.append(buffer, size_t(size));
    }
    const size_t end = received.find('\n');
    if (end == received.npos) return false;
    line = received.substr(0, end);
    received.erase(0, end + 1);
    return true;
  }
};

ServerPipe server;

}  // namespace

bool PauseServer(int ms) {
  constexpr int kMaxPauseMs = 2000;  // after a longer delay, the game itself must have hung
  // The line "-35" stops the server's clock for 35 ms.
  return server.isPausable && ms <= kMaxPauseMs && server.Write("-" + std::to_string(ms) + "\n");
}

void addServerScript(const std::vector<std::string>& options) {
  for (size_t i = 0; i + 1 < options.size(); ++i) {
    if (options[i] != "--server-pipes") continue;
    std::sscanf(options[i + 1].c_str(), "%d,%d", &server.in, &server.out);
    server.isPausable = options[i + 1].ends_with(",waits");
  }
  const Script::Command runCommand = [](Script::Call& call) {
    if (server.in < 0) {
      call.error = "there is no test server: start with ./play --local-server";
      return Script::Result::Failed;
    }
    if (!server.isLocked) {
      if (!server.Lock()) return Script::Result::Running;
      server.SendCommand(call.argumentText);
    }
    std::string answer;
    if (!server.ReadLine(answer)) return Script::Result::Running;
    server.Unlock();
    call.error = answer;
    return answer == "ok" ? Script::Result::Done : Script::Result::Failed;
  };
  Script::add("server", runCommand);
  Script::add("settle", settleWith(runCommand));
  Script::add("chosen", chosenWith(runCommand));
  addHomeScript();
}
