/*
 * Tests how an account changes between guest and Facebook: reading the data that Facebook sends,
 * deleting a linked account, and giving the player a name. Every fixture test starts from
 * restarted and loaded game data.
 */
#include <gtest/gtest.h>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerBasicInfo.h"
#include "data/records/PlayerData.h"
#include "platform/ThirdPlatformUser.h"
#include "player/account/ChangeNameModule.h"

namespace {
class AccountTest : public testing::Test {
 protected:
  AccountTest() {
    GameData::Restart();
    GameData::Load();
  }
};

TEST_F(AccountTest, AnIncompleteFacebookUserIsRefused) {
  // The last text has a number as its id. It must be refused and not converted, as an id is a
  // text.
  const char* broken[] = {"", "{", "[]", "7", R"({"id":"7"})", R"({"token":"t"})", R"({"id":7,"token":"t"})"};
  for (const char* json : broken) EXPECT_FALSE(ThirdPlatformUserItem::Parse(json)) << json;
  const auto user = ThirdPlatformUserItem::Parse(R"({"id":"7","name":"Ida","token":"t"})");
  ASSERT_TRUE(user);
  EXPECT_EQ(user->name, "Ida");
  EXPECT_FALSE(ThirdPlatformUserItem::ParseFriends(R"({"datas":7})"));
  const auto friends =
      ThirdPlatformUserItem::ParseFriends(R"({"datas":[{"id":"8","name":"Jon"},{"name":"?"}]})");
  ASSERT_TRUE(friends);
  // The entry without an id is left out, but it doesn't spoil the rest of the list.
  EXPECT_EQ(friends->size(), 1u);
}

TEST_F(AccountTest, DeletingALinkedAccountLeadsToANewGuest) {
  GameData& data = GameData::Instance();
  data.SwitchToFacebookPlayer("20002", "token", /*fbId=*/"77", /*isNew=*/true);
  data.playerData.other_data.linkFacebookState = true;
  EXPECT_FALSE(data.IsCreateUUID());
  data.DeleteCurruntAccountData();
  EXPECT_TRUE(data.IsCreateUUID());
  // Restarting and loading stand for the next start of the game. They prove that the deletion was
  // stored and not just done in memory.
  GameData::Restart();
  GameData::Load();
  EXPECT_TRUE(GameData::Instance().IsCreateUUID()) << "the next start must create a new guest, too";
}

// Letters with accents are not allowed, nor is a name without any letter or digit.
TEST(FacebookNames, OnlyLatinLettersDigitsAndSpacesAreAllowed) {
  const std::pair<const char*, bool> names[] = {{"Ida 7", true}, {"Zoë", false}, {"", false}, {"  ", false}};
  for (const auto& [name, isAllowed] : names)
    EXPECT_EQ(ChangeNameModule::CanChangeName(name), isAllowed) << name;
}

TEST_F(AccountTest, AGuestWhoConnectsToFacebookGetsANewName) {
  GlobalEvent::Release();  // removes the listeners of earlier tests
  ChangeNameModule module;
  module.Create({});
  PlayerData& own = GameData::Instance().playerData;
  own.name = "guest12345";
  GlobalEvent::onLoginSuccess.Invoke();
  EXPECT_EQ(own.name, "guest12345") << "the player has not connected to Facebook";
  // The name changes only when a login follows the connection. The login before it must leave the
  // guest's name alone.
  GlobalEvent::onFacebookConnected.Invoke();
  GlobalEvent::onLoginSuccess.Invoke();
  // The word "guest" is replaced by "FB", and the digits stay.
  EXPECT_EQ(own.name, "FB12345");
}
}  // namespace
