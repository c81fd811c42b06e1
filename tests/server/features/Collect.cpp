#include "server/house/TestServer.h"

/// 40: takes a reward that lies ready. What it is, each feature says by `server.AddPayout`.
void Collect(TestServer& server) {
  server.Answer<CCGetRewardReqest, CCGetRewardResponse>(
      [&server](auto& account, auto& request, auto& answer) {
        answer.set_type(request.type());
        answer.set_id(request.id());
        answer.set_result(server.Pay(account, request, answer));
      });
}
