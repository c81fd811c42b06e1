#include "net/PendingRequests.h"

#include <algorithm>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "proto/MessageNames.h"

namespace {
/// Returns whether the answer is overdue. No answer is assigned to such a request any more. Otherwise, a
/// request that the server has dropped would get the answer to the next request, and so on.
bool IsTimedOut(const PendingRequest& pendingRequest) {
  return clockNow().real - pendingRequest.sentAt >= DealMgr::ANSWER_TIMEOUT;
}
}  // namespace

void PendingRequests::Add(PendingRequest pendingRequest) {
  const auto answerApi = kAnswers.find(pendingRequest.api);
  if (answerApi == kAnswers.end()) return;
  pendingRequest.sentAt = clockNow().real;
  entries_.push_back({answerApi->second, std::make_shared<const PendingRequest>(std::move(pendingRequest))});
}

std::shared_ptr<const PendingRequest> PendingRequests::TakeAnswered(int api) {
  std::erase_if(entries_, [this](const Entry& entry) {
    if (!IsTimedOut(*entry.pendingRequest)) return false;
    timedOut_.emplace(entry.answerApi, entry.pendingRequest->number);
    return true;
  });
  const auto found = std::ranges::find(entries_, api, &Entry::answerApi);
  if (found == entries_.end()) return nullptr;
  auto pendingRequest = found->pendingRequest;
  entries_.erase(found);
  return pendingRequest;
}

int PendingRequests::TakeTimedOut(int api) {
  const auto found = timedOut_.extract(api);
  return found ? found.mapped() : 0;
}

const PendingRequest* PendingRequests::Find(int api, std::string_view body) const {
  for (const auto& [answerApi, pendingRequest] : entries_)
    if (pendingRequest->api == api && pendingRequest->body == body && !IsTimedOut(*pendingRequest))
      return pendingRequest.get();
  return nullptr;
}
