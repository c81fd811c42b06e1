#include "server/core/TestServer.h"

/// Handles the request to collect a reward. The features define the rewards with `server.AddPayout`.
void CollectReward(TestServer& server) {
  server.Answer<CCGetRewardReqest, CCGetRewardResponse>(
      [&server](auto& account, auto& request, auto& answer) {
        answer.set_type(request.type());
        answer.set_id(request.id());
        answer.set_result(server.PayOut(account, request, answer));
      });
}
