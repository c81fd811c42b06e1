#include "net/PendingRequests.h"

#include <algorithm>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "proto/MessageNames.h"

namespace {
/// Whether the answer is overdue. If the server has dropped a request, each later answer would otherwise go
/// to the wrong request.
bool IsTimedOut(const PendingRequest& pendingRequest) {
  return clockNow().real - pendingRequest.at >= DealMgr::ANSWER_TIMEOUT;
}
}  // namespace

void PendingRequests::Ask(PendingRequest pendingRequest) {
  const auto answer = kAnswers.find(pendingRequest.api);
  if (answer == kAnswers.end()) return;
  pendingRequest.at = clockNow().real;
  open_.push_back({answer->second, std::make_shared<const PendingRequest>(std::move(pendingRequest))});
}

std::shared_ptr<const PendingRequest> PendingRequests::TakeAnswered(int api) {
  std::erase_if(open_, [this](const Open& open) {
    if (!IsTimedOut(*open.pendingRequest)) return false;
    timedOut_.emplace(open.answer, open.pendingRequest->number);
    return true;
  });
  const auto found = std::ranges::find(open_, api, &Open::answer);
  if (found == open_.end()) return nullptr;
  auto pendingRequest = found->pendingRequest;
  open_.erase(found);
  return pendingRequest;
}

int PendingRequests::TakeTimedOut(int api) {
  const auto found = timedOut_.extract(api);
  return found ? found.mapped() : 0;
}

const PendingRequest* PendingRequests::Find(int api, std::string_view body) const {
  for (const auto& [answer, pendingRequest] : open_)
    if (pendingRequest->api == api && pendingRequest->body == body && !IsTimedOut(*pendingRequest))
      return pendingRequest.get();
  return nullptr;
}
