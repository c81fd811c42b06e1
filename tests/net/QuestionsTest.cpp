/*
 * Checks that an answer, known only by its code, leads to the oldest open question of the matching
 * type, and that a question which has waited too long is passed over and reported by its number
 * instead.
 */
#include "net/Questions.h"

#include <gtest/gtest.h>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "proto/friends.h"
#include "proto/match.h"
#include "proto/player.h"

namespace {
constexpr int kSearch = CodeOf<CCSearchPlayersRequest>, kFound = CodeOf<CCSearchPlayersResponse>;

// Gives "nobody's" when no question matches, so that the tests can compare plain texts.
std::string Answered(Questions& questions, int api) {
  const auto question = questions.Answered(api);
  return question ? question->body : "nobody's";
}
}  // namespace

TEST(Questions, AnAnswerFindsItsOwnHoweverLateItIs) {
  Questions questions;
  questions.Ask({kSearch, "Ida"});
  questions.Ask({CodeOf<CCComUpdateRequest>, "Norway"});
  questions.Ask({kSearch, "Jon"});
  questions.Ask({CodeOf<CCChatRequest>, "Hello"});  // gets no answer
  EXPECT_TRUE(questions.Find(kSearch, "Jon"));
  EXPECT_FALSE(questions.Find(kSearch, "Norway"));
  EXPECT_EQ(Answered(questions, kFound), "Ida");
  EXPECT_EQ(Answered(questions, kFound), "Jon");
  EXPECT_EQ(Answered(questions, kFound), "nobody's");
  // Chat has an answer code too, but the stored chat question must not be found by it.
  EXPECT_EQ(Answered(questions, CodeOf<CCChatResponse>), "nobody's");
  EXPECT_EQ(Answered(questions, CodeOf<CCComUpdateResponse>), "Norway");
}

TEST(Questions, OneThatTheServerHasForgottenTakesNoOthersAnswer) {
  Questions questions;
  questions.Ask({kSearch, "Ida", 7});
  questions.Ask({kSearch, "Eve", 8});
  // One step past the limit, without real waiting: 7 and 8 expire together, and 9 is asked
  // afterwards.
  loop().clock.real += DealMgr::PATIENCE + 1;
  EXPECT_FALSE(questions.Find(kSearch, "Ida"));
  questions.Ask({kSearch, "Jon", 9});
  EXPECT_EQ(Answered(questions, kFound), "Jon");
  EXPECT_EQ(questions.GivenUp(kFound), 7) << "what comes now may be as old";
  EXPECT_EQ(questions.GivenUp(kFound), 8);
  EXPECT_EQ(questions.GivenUp(kFound), 0);
}
