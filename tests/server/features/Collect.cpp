#include "server/house/House.h"

/// 40: takes a reward that lies ready. What it is, each feature says by `house.Pays`.
void Collect(House& house) {
  house.Answer<CCGetRewardReqest, CCGetRewardResponse>([&house](auto& account, auto& request, auto& answer) {
    answer.set_type(request.type());
    answer.set_id(request.id());
    answer.set_result(house.Pay(account, request, answer));
  });
}
