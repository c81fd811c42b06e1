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
  int in = -1, out = -1;
  bool waits = false, listens = false;
  std::string heard;

  /// Two games can share a test server. While one game waits for an answer, the other game's orders wait.
  bool Lock() { return listens = listens || flock(in, LOCK_EX | LOCK_NB) == 0; }
  void Unlock() { listens = flock(in, LOCK_UN) != 0; }

  void Order(const std::string& line) const {
    if (!Write("@" + GameData::Instance().playerData.id + " " + line + "\n"))
      throw std::runtime_error("the server has gone");
  }
  bool Write(const std::string& text) const {
    return write(out, text.data(), text.size()) == ssize_t(text.size());
  }
  /// Reads the server's next line. Returns false if no complete line has arrived yet.
  bool ReadLine(std::string& line) {
    for (pollfd ready{in, POLLIN, 0}; poll(&ready, 1, 0) > 0;) {
      char part[256];
      const ssize_t got = read(in, part, sizeof part);
      if (got <= 0) throw std::runtime_error("the server has gone");
      heard.append(part, size_t(got));
    }
    const size_t end = heard.find('\n');
    if (end == heard.npos) return false;
    line = heard.substr(0, end);
    heard.erase(0, end + 1);
    return true;
  }
};

ServerPipe server;

}  // namespace

bool PauseServer(int ms) {
  constexpr int kHangs = 2000;
  return server.waits && ms <= kHangs && server.Write("-" + std::to_string(ms) + "\n");
}

void addServerScript(const std::vector<std::string>& options) {
  for (size_t i = 0; i + 1 < options.size(); ++i) {
    if (options[i] != "--server-pipes") continue;
    std::sscanf(options[i + 1].c_str(), "%d,%d", &server.in, &server.out);
    server.waits = options[i + 1].ends_with(",waits");
  }
  const Script::Command order = [](Script::Call& call) {
    if (server.in < 0) {
      call.error = "there is no server of its own: start with ./play --local-server";
      return Script::Result::Failed;
    }
    if (!server.listens) {
      if (!server.Lock()) return Script::Result::Running;
      server.Order(call.argumentText);
    }
    std::string answer;
    if (!server.ReadLine(answer)) return Script::Result::Running;
    server.Unlock();
    call.error = answer;
    return answer == "ok" ? Script::Result::Done : Script::Result::Failed;
  };
  Script::add("server", order);
  Script::add("settle", settleWith(order));
  Script::add("chosen", chosenWith(order));
  addHomeScript();
}
