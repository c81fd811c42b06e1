/*
 * Pairs answers with their requests by answer code and order of sending. Ask queues a request, and
 * Answered takes the oldest queued one for the code, after it has moved the overdue ones to a
 * second list. GivenUp reads that list, so it finds an overdue request only after Answered has
 * run.
 */
#include "net/Questions.h"

#include <algorithm>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "proto/MessageNames.h"

namespace {
/// Whether the answer is overdue. If the server has dropped a request, each later answer would otherwise go
/// to the wrong request.
bool IsForgotten(const Question& question) { return clockNow().real - question.at >= DealMgr::PATIENCE; }
}  // namespace

void Questions::Ask(Question question) {
  const auto answer = kAnswers.find(question.api);
  if (answer == kAnswers.end()) return;
  question.at = clockNow().real;
  open_.push_back({answer->second, std::make_shared<const Question>(std::move(question))});
}

std::shared_ptr<const Question> Questions::Answered(int api) {
  std::erase_if(open_, [this](const Open& open) {
    if (!IsForgotten(*open.question)) return false;
    givenUp_.emplace(open.answer, open.question->number);
    return true;
  });
  const auto found = std::ranges::find(open_, api, &Open::answer);
  if (found == open_.end()) return nullptr;
  auto question = found->question;
  open_.erase(found);
  return question;
}

int Questions::GivenUp(int api) {
  // Equal keys keep their insertion order and extract takes the first, so the oldest number goes
  // out.
  const auto found = givenUp_.extract(api);
  return found ? found.mapped() : 0;
}

const Question* Questions::Find(int api, std::string_view body) const {
  for (const auto& [answer, question] : open_)
    if (question->api == api && question->body == body && !IsForgotten(*question)) return question.get();
  return nullptr;
}
