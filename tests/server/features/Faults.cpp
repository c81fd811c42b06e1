#include <map>

#include "core/values/Var.h"
#include "server/house/House.h"
#include "server/line/GameServer.h"

namespace {

constexpr int kLogin = 1;

/// What is wrong with the line at present.
struct Trouble {
  std::function<void(GameServer::Connection&)> login;  ///< instead of an answer
  int cutAfter = 0, cutAt = 0;                         ///< codes of requests
  int64_t cutFor = 0;                                  ///< ms
  std::map<int, int64_t> late;                         ///< ms, by code of an answer, once; 0: all, always
};

}  // namespace

/// Makes the house misbehave, to see what the game does about it.
void Faults(House& house) {
  const auto trouble = std::make_shared<Trouble>();
  const auto cut = [&house](int64_t ms) {
    house.Line().SetAway(true);
    house.clock.At(house.Now() + ms, [&house] { house.Line().SetAway(false); });
  };
  house.before = [trouble, cut](Client& client, int code, const std::string&) {
    auto* game = dynamic_cast<GameServer::Connection*>(&client);
    if (!game) return false;  // the people of the house have no line
    if (code == trouble->cutAfter) {
      trouble->cutAfter = 0;
      cut(trouble->cutFor);  // it is carried out all the same
    }
    if (code == trouble->cutAt) {
      trouble->cutAt = 0;
      cut(trouble->cutFor);
      return true;
    }
    if (code != kLogin || !trouble->login) return false;
    trouble->login(*game);
    return true;
  };

  const auto atLogin = [&](const char* name, const char* what,
                           std::function<void(GameServer::Connection&)> answer) {
    house.Obeys(name, what, [trouble, answer](const Order&) { trouble->login = answer; });
  };
  atLogin("refuse", "says no to every login", [](auto& game) {
    CCLoginResponse no;
    no.mutable_status()->set_status(0);
    no.set_old_user(false);
    game.Send(101, no);
  });
  atLogin("stranger", "knows nobody's token", [](auto& game) {
    CCLoginResponse no;
    no.mutable_status()->set_status(Var::STATUS_OK);
    no.set_old_user(true);
    no.set_token_state(Var::TOKEN_STATE_INVALID);
    game.Send(101, no);
  });
  atLogin("silent", "never answers a login", [](auto&) {});
  atLogin("close", "hangs up instead of answering a login", [](auto& game) { game.Close(); });
  atLogin("rubbish", "answers a login with noise",
          [](auto& game) { game.SendBytes(std::string(64, '\xA5')); });
  atLogin("huge", "answers a login with a frame of 2 GB",
          [](auto& game) { game.SendBytes(std::string("\x7F\xFF\xFF\xFF\0\0\0\x65", 8)); });
  house.Obeys("behave", "answers all again, and at once", [trouble](const Order&) { *trouble = {}; });

  house.Obeys("cut TIME", "the line is gone for so long", [cut](const Order& order) { cut(order.Time(0)); });
  house.Obeys("cut TIME after CODE", "the same, right after the next request with that code was carried out",
              [trouble](const Order& order) {
                trouble->cutFor = order.Time(0);
                trouble->cutAfter = int(order.Number(1));
              });
  house.Obeys("cut TIME at CODE", "the same, and the next request with that code is lost",
              [trouble](const Order& order) {
                trouble->cutFor = order.Time(0);
                trouble->cutAt = int(order.Number(1));
              });
  house.Obeys("late CODE TIME", "the next answer with that code waits",
              [trouble](const Order& order) { trouble->late[int(order.Number(0))] = order.Time(1); });
  house.Obeys("late all TIME", "every answer waits, until \"late all 0\"",
              [trouble](const Order& order) { trouble->late[0] = order.Time(0); });
  house.delay = [trouble](int code) {
    const auto once = trouble->late.extract(code);
    return once ? once.mapped() : trouble->late[0];
  };
}
