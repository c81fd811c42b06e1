/*
 * Installs one fault, chosen by the first word. The login faults replace `house.before`, which
 * catches login requests (1) from real connections and leaves everything else to the house. `cut`
 * waits for a login instead and plans the outage on the house's clock.
 */
#include "server/house/Faults.h"

#include <cstdlib>

#include "server/house/House.h"
#include "server/line/GameServer.h"

bool Misbehave(House& house, GameServer& line, const std::vector<std::string>& words) {
  if (words.empty()) return true;
  const std::string& fault = words[0];
  const auto login = [&](std::function<void(GameServer::Connection&)> answer) {
    // The handler outlives this call, so it keeps its own copy of `answer`.
    house.before = [answer](Client& client, int code, const std::string&) {
      auto* game = dynamic_cast<GameServer::Connection*>(&client);
      if (code != 1 || !game) return false;
      answer(*game);
      return true;
    };
    return true;
  };
  if (fault == "silent") return login([](auto&) {});
  if (fault == "close") return login([](auto& game) { game.Close(); });
  if (fault == "rubbish") return login([](auto& game) { game.SendBytes(std::string(64, '\xA5')); });
  if (fault == "huge")
    return login([](auto& game) { game.SendBytes(std::string("\x7F\xFF\xFF\xFF\0\0\0\x65", 8)); });
  if (fault == "refuse")
    return login([](auto& game) {
      CCLoginResponse no;
      no.mutable_status()->set_status(0);
      no.set_old_user(false);
      game.Send(101, no);
    });
  if (fault == "cut" && words.size() == 3) {
    const double from = std::atof(words[1].c_str()), length = std::atof(words[2].c_str());
    house.on<LoggedIn>([&house, &line, from, length, isCut = false](LoggedIn&) mutable {
      // The flag lives in the handler, so later logins plan no further outage. With "cut 5 10",
      // the line goes after 5 s and returns after 15 s.
      if (std::exchange(isCut, true)) return;
      house.clock.After(from, [&line] { line.SetAway(true); });
      house.clock.After(from + length, [&line] { line.SetAway(false); });
    });
    return true;
  }
  return false;
}
