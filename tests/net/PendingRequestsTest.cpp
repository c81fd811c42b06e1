/*
 * Checks how answers are matched to stored requests by the code of the answer alone, first by type
 * and age, then after the waiting time has passed. Expired requests are taken separately, by the
 * number they were added with.
 */
#include "net/PendingRequests.h"

#include <gtest/gtest.h>

#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "proto/friends.h"
#include "proto/match.h"
#include "proto/player.h"

namespace {
constexpr int kSearch = CodeOf<CCSearchPlayersRequest>, kSearchAnswer = CodeOf<CCSearchPlayersResponse>;

// Turns a missing request into the text "none", so that a single comparison covers both outcomes.
std::string TakeAnswered(PendingRequests& requests, int api) {
  const auto request = requests.TakeAnswered(api);
  return request ? request->body : "none";
}
}  // namespace

TEST(PendingRequests, AnAnswerBelongsToTheOldestRequestOfItsType) {
  PendingRequests requests;
  requests.Add({kSearch, "Ida"});
  requests.Add({CodeOf<CCComUpdateRequest>, "Norway"});
  requests.Add({kSearch, "Jon"});
  requests.Add({CodeOf<CCChatRequest>, "Hello"});  // gets no answer
  EXPECT_TRUE(requests.Find(kSearch, "Jon"));
  // "Norway" is stored, but under another code: code and body must both match.
  EXPECT_FALSE(requests.Find(kSearch, "Norway"));
  EXPECT_EQ(TakeAnswered(requests, kSearchAnswer), "Ida");
  EXPECT_EQ(TakeAnswered(requests, kSearchAnswer), "Jon");
  EXPECT_EQ(TakeAnswered(requests, kSearchAnswer), "none");
  EXPECT_EQ(TakeAnswered(requests, CodeOf<CCChatResponse>), "none");
  EXPECT_EQ(TakeAnswered(requests, CodeOf<CCComUpdateResponse>), "Norway");
}

TEST(PendingRequests, ATimedOutRequestDoesNotTakeTheAnswerToANewRequest) {
  PendingRequests requests;
  requests.Add({kSearch, "Ida", /*number=*/7});
  requests.Add({kSearch, "Eve", /*number=*/8});
  // Moves the clock instead of sleeping. Ida and Eve are now too old, while Jon, added after the
  // jump, is not.
  loop().clock.real += DealMgr::ANSWER_TIMEOUT + 1;
  EXPECT_FALSE(requests.Find(kSearch, "Ida"));
  requests.Add({kSearch, "Jon", /*number=*/9});
  EXPECT_EQ(TakeAnswered(requests, kSearchAnswer), "Jon");
  EXPECT_EQ(requests.TakeTimedOut(kSearchAnswer), 7) << "the next answer may belong to this old request";
  EXPECT_EQ(requests.TakeTimedOut(kSearchAnswer), 8);
  // 0 means that no expired request is left, so the numbers above begin higher.
  EXPECT_EQ(requests.TakeTimedOut(kSearchAnswer), 0);
}
