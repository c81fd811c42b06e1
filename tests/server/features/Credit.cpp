#include "server/house/House.h"

void Credit(House& house) {
  house.Answer<CCGetCreditRequest, CCGetCreditResponse>(
      82, 382, [](auto&, auto&, auto& answer) { answer.set_credit(100); });
}
