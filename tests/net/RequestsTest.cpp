/*
 * Checks which requests the game produces, without a server. The first test sends through a
 * subclass that keeps the last code and body, decodes the body by the name of its message and
 * compares it as text. The ids "me" and "you" in the expected texts come from the global game
 * data, which must be filled before the cases run. The second test counts the requests that
 * `NetMgr` reports while rewards are asked for repeatedly.
 */
#include <google/protobuf/text_format.h>

#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/match/ProtoHelper.h"
#include "data/records/PlayerData.h"
#include "net/Connection.h"

using namespace com::halvorine::proto;

namespace {

/// Stores the last request instead of sending it.
struct RecordedRequests : NetRequests {
  // Stays 0 until a request is made, which is how the end of the first test sees that nothing was
  // sent.
  int code = 0;
  std::string body;
  int Request(int64_t, int api, std::string bytes) override {
    code = api;
    body = std::move(bytes);
    return 1;
  }
};

/// Returns the content of a message as text.
std::string MessageText(const std::string& type, const std::string& body) {
  // Looks the type up in the pool of the generated messages, so `type` must be the exact name of a
  // message in this package.
  const auto* descriptor =
      GameEnum_descriptor()->file()->pool()->FindMessageTypeByName("com.halvorine.proto." + type);
  const std::unique_ptr<google::protobuf::Message> message(
      google::protobuf::MessageFactory::generated_factory()->GetPrototype(descriptor)->New());
  // Parsing also fails if a required field is missing, so this checks more than the format of the
  // bytes.
  EXPECT_TRUE(message->ParseFromString(body));
  google::protobuf::TextFormat::Printer printer;
  printer.SetSingleLineMode(true);
  std::string text;
  printer.PrintToString(*message, &text);
  // In single-line mode the printer leaves a space at the end, which the expected texts don't
  // have. An empty message gives an empty text, from which nothing may be removed.
  if (!text.empty()) text.pop_back();
  return text;
}

}  // namespace

/// A message must contain every value that its request sets, even 0, false and an empty text.
TEST(Requests, ContainWhatTheServerExpects) {
  GameData::Restart();
  auto& data = GameData::Instance();
  data.netData.loginState = LoginState::SUCCESS;
  data.playerData.id = "me";
  data.poolData.opponentData.id = "you";
  // Id 0, visible, at (1.5, -2), available. The free-ball case sends this ball, and its expected
  // text shows the same values in `ball_pos`.
  const std::vector<BallState> balls{{0, true, 1.5f, -2, true}};

  struct Case {
    std::function<void(RecordedRequests&)> send;
    int code;  // of the request, as the server knows it
    const char *type, *message;
  };
  const Case cases[] = {
      {[](auto& net) { net.Match(); }, 2, "CCMatchRequest", R"(user_id: "me" contest_type: 0)"},
      {[](auto& net) { net.Pvp(Var::TYPE_CHANGESTICK, 3, false); }, 3, "CCPVPRequest",
       R"(user_id: "me" oppo_id: "you" type: 30 data { stickIndex: 3 isAI: false })"},
      // This type has no value, so the 5 must not be sent.
      {[](auto& net) { net.Pvp(Var::TYPE_ADJUST_SPIN_CLOSE, 5, false); }, 3, "CCPVPRequest",
       R"(user_id: "me" oppo_id: "you" type: 7 data { isAI: false })"},
      {[&](auto& net) {
         // Values that aren't named here are still expected in the message: `camp` to
         // `potBallCount` as -1 and `view_state` as 0. `round_state` stands outside `data`.
         net.Pvp(Var::TYPE_FREEBALL_MOVE, {.round_state = 1,
                                           .aimPx = 0.5f,
                                           .aimPy = 0,
                                           .strength = 1,
                                           .aimAngle = 90,
                                           .balls = balls,
                                           .isAI = true});
       },
       3, "CCPVPRequest",
       R"(user_id: "me" oppo_id: "you" type: 22 data { aimAngle: 90 aimPx: 0.5 aimPy: 0 strength: 1 ball_pos { )"
       R"(ball_id: 0 is_visible: true pos_x: 1.5 pos_y: -2 is_available: true } camp: -1 idealYaw: -1 )"
       R"(idealPitch: -1 shootId: -1 foul: -1 potBallCount: -1 isAI: true view_state: 0 } round_state: 1)"},
      {[](auto& net) { net.NewShootRequest(0, 45, 0, 0, 900, {}, -1, false); }, 84, "CCNewShootRequest",
       R"(uid: "me" shoot_status { cue_id: 0 aim_angle: 45 aim_px: 0 aim_py: 0 strength: 900 )"
       R"(target_pocket_id: -1 } is_ai: false)"},
      {[](auto& net) {
         // The names and places change on the way: `bankShot` becomes `has_bank_shooted` inside
         // `pot_status`, and `currentPlayer` 1 becomes `turn` 2, while `campstate` 1 stays `camp`
         // 1.
         pool::RoundState round;
         round.fouled = round.bankShot = true;
         round.campstate = 1;
         round.currentPlayer = 1;
         net.RoundResultRequest(ProtoHelper::CreateCCRoundResultStatus({}, round, 0));
       },
       87, "CCRoundResultRequest",
       R"(uid: "me" rrs { fouled: true pot_status { pot: 0 comb: 0 n_in_one: 0 has_combintion_shooted: false )"
       R"(has_bank_shooted: true } camp: 1 turn: 2 free_ball_state: -1 reset_balls: false win: -1 )"
       R"(confirm_state: 0 pushout_state: 0 })"},
      {[](auto& net) { net.AcceptChallenge(false); }, 8, "CCAcceptRequest",
       R"(user_id: "me" is_accept: false)"},
      {[](auto& net) { net.BuyItem(5, 12, 1, "a", "b", "c", ""); }, 12, "CCBuyItemRequest",
       R"(user_id: "me" id: 5 type: 12 num: 1 package_name: "a" product_id: "b" token: "c" payload: "" )"
       R"(is_background: false)"},
      {[](auto& net) { net.SpinRequest(1); }, 37, "CCSpinRequest", R"(user_id: "me" type: 1)"},
      {[](auto& net) { net.SpinRequest(2, 2); }, 37, "CCSpinRequest", R"(user_id: "me" type: 2 bet: 2)"},
      {[](auto& net) { net.HandleMailsRequest(2, {}); }, 57, "CCHandleMailsRequest",
       R"(user_id: "me" type: 2)"},
      {[](auto& net) { net.HandleActivityContentRequest(1, 5, {7}); }, 71, "CCHandleActivityContentRequest",
       R"(uid: "me" activity_id: 5 type: 1 target_ids: 7)"},
      {[](auto& net) { net.ChangeSetting(); }, 92, "CCUpdateSettingRequest",
       R"(id: "me" data { accept_add_friend: true show_status_to_friend: true })"},
      {[](auto& net) { net.FriendMatchResponse_Request("you", 1, 0); }, 365, "CCFriendMatchResponse",
       R"(result: 0 friend_id: "you" contest_type: 1)"},
  };
  for (const auto& test : cases) {
    // A new recorder for each case, so that a request which isn't sent shows up as code 0 and
    // can't pass with the values of the case before.
    RecordedRequests net;
    test.send(net);
    EXPECT_EQ(net.code, test.code) << test.type;
    EXPECT_EQ(MessageText(test.type, net.body), test.message);
  }

  data.playerData.id = "null";
  // The first case has already called `Match`, so without this reset the last check could pass on
  // the old state.
  data.netData.matchState = MatchState::NONE;
  // One recorder for all three calls: a single request from any of them would change its code.
  RecordedRequests net;
  net.Match();
  net.OpenBox(0);
  net.GetPlayerData("NULL", NetMgr::kOther, "x");
  EXPECT_EQ(net.code, 0) << "without an account, no request may be sent";
  EXPECT_EQ(data.netData.matchState, MatchState::RUNNING)
      << "`Match` must set the state even if it can't send the request";
}

/// A player who gets no answer presses the button again.
TEST(Requests, ARewardIsNotRequestedTwice) {
  struct Net : NetMgr {
  } net;
  // Replaces the id "null", which stands for no account and which the test before leaves in the
  // shared game data if both run in one process.
  GameData::Instance().playerData.id = "me";
  int requests = 0, progress = 0;
  const Alive listener;
  net.onRequest.AddListener(listener, [&](int) { ++requests; });
  // The first case passes the progress 1, 2 and 3, so its repetition differs from the first call
  // and must be recognised all the same.
  const std::function<void(int)> cases[] = {
      // The progress may rise before the player presses the button again.
      [&](int id) { net.GetTaskReward(id, ++progress, /*state=*/3, Var::TASK_TYPE_ACH); },
      [&](int id) {
        net.HandleActivityContentRequest(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD, Var::DAILY_EVENT_ID, {id});
      },
      [&](int id) { net.RefreshComDailyActContentReqeust(id); },
      [&](int id) { net.WeekRankRewardRequest(id); },
  };
  for (const auto& request : cases) {
    // Only the counter starts again. `net` is the same for all cases, so the ids 1 and 2 of one
    // kind of reward must not block those of the next kind.
    requests = 0;
    // The first 1 and the 2 count, which makes 2. A count of 3 would mean that the repetition was
    // sent, and 1 that different rewards block each other.
    for (const int id : {1, 1, 2}) request(id);  // the second is a repetition
    // `request` refers to the element itself, so its distance from the start of the array is the
    // index of the case.
    EXPECT_EQ(requests, 2) << "case " << &request - cases;
  }
}
