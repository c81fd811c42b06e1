#include "net/PendingRequests.h"

#include <gtest/gtest.h>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "proto/friends.h"
#include "proto/match.h"
#include "proto/player.h"

namespace {
constexpr int kSearch = CodeOf<CCSearchPlayersRequest>, kFound = CodeOf<CCSearchPlayersResponse>;

std::string TakeAnswered(PendingRequests& questions, int api) {
  const auto question = questions.TakeAnswered(api);
  return question ? question->body : "nobody's";
}
}  // namespace

TEST(PendingRequests, AnAnswerFindsItsRequestEvenIfItIsLate) {
  PendingRequests questions;
  questions.Ask({kSearch, "Ida"});
  questions.Ask({CodeOf<CCComUpdateRequest>, "Norway"});
  questions.Ask({kSearch, "Jon"});
  questions.Ask({CodeOf<CCChatRequest>, "Hello"});  // gets no answer
  EXPECT_TRUE(questions.Find(kSearch, "Jon"));
  EXPECT_FALSE(questions.Find(kSearch, "Norway"));
  EXPECT_EQ(TakeAnswered(questions, kFound), "Ida");
  EXPECT_EQ(TakeAnswered(questions, kFound), "Jon");
  EXPECT_EQ(TakeAnswered(questions, kFound), "nobody's");
  EXPECT_EQ(TakeAnswered(questions, CodeOf<CCChatResponse>), "nobody's");
  EXPECT_EQ(TakeAnswered(questions, CodeOf<CCComUpdateResponse>), "Norway");
}

TEST(PendingRequests, ATimedOutRequestDoesNotTakeTheAnswerToANewOne) {
  PendingRequests questions;
  questions.Ask({kSearch, "Ida", 7});
  questions.Ask({kSearch, "Eve", 8});
  loop().clock.real += DealMgr::ANSWER_TIMEOUT + 1;
  EXPECT_FALSE(questions.Find(kSearch, "Ida"));
  questions.Ask({kSearch, "Jon", 9});
  EXPECT_EQ(TakeAnswered(questions, kFound), "Jon");
  EXPECT_EQ(questions.TakeTimedOut(kFound), 7) << "the next answer may belong to this old request";
  EXPECT_EQ(questions.TakeTimedOut(kFound), 8);
  EXPECT_EQ(questions.TakeTimedOut(kFound), 0);
}
