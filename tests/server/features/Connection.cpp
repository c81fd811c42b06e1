#include "server/house/House.h"

/// What keeps a line going, and what no other feature answers.
void Connection(House& house) {
  house.TakeFromAnybody<CCHeartbeatRequest>(23, [](Client& client, const CCHeartbeatRequest& request) {
    CCHeartbeatResponse answer;
    answer.set_request_time(request.request_time());
    client.Send(123, answer);
  });
  house.Answer<CCUpdateIpRequest, CCUpdateIPResponse>(48, 348, [](auto& account, auto& request, auto&) {
    account.player.mutable_other_data()->set_ip(request.ip());
  });
  house.Answer<CCSupportRequest, CCSupportResponse>(51, 351, [](auto&, auto&, auto&) {});
  house.Answer<CCCheckAccountFreezeRequest, CCCheckAccountFreezeResponse>(80, 380,
                                                                          [](auto&, auto&, auto&) {});
}
