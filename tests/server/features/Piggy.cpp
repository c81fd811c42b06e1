#include "server/house/House.h"

void Piggy(House& house) {
  house.Answer<CCGetPiggyStateRequest, CCGetPiggyStateResponse>(
      83, 383, [](auto&, auto&, auto& answer) { answer.set_switch_(false); });
}
