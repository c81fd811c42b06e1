#include "ui/SpriteName.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "core/values/Var.h"
#include "data/tables/offers/VipBonusData.h"
#include "engine/io/Files.h"
#include "engine/play/Stage.h"
#include "engine/scene/Resources.h"

namespace {

/// Returns the names of all sprites in the atlases.
std::set<std::string> ExistingSprites() {
  std::set<std::string> names;
  for (const char* folder : {"/atlas", "/bundles"})
    for (const auto& file : std::filesystem::recursive_directory_iterator(assetRoot() + folder)) {
      if (file.path().extension() != (folder == std::string("/atlas") ? ".json" : ".atlas")) continue;
      const auto atlas = nlohmann::json::parse(*readFile(file.path()));
      for (const auto& sprite : atlas.at("sprites").items()) names.insert(sprite.key());
    }
  return names;
}

std::string WithoutAtlas(const std::string& name) { return name.substr(name.find(':') + 1); }

TEST(SpriteNames, ExistOrAreListedAsMissing) {
  Stage stage;
  Sprite& sprite = Node::create("icon").add<Sprite>();
  std::set<std::string> usedNames;
  const auto addName = [&](auto setSprite) {
    sprite.spriteName.clear();
    setSprite(Ref<Sprite>(&sprite));
    const std::string name = WithoutAtlas(sprite.spriteName);
    if (!name.empty()) usedNames.insert(name);
  };
  for (int type = 0; type <= Var::FESTIVAL_ITEM_TYPE_ALPHABET; ++type) {
    // A cue without a sprite gets the sprite of INSTEAD_CUE_ID, so this test can't find missing cue sprites.
    if (type == Var::ITEM_TYPE_CUE) continue;
    // Each letter has its own sprite. Of all other types, only the item with id 0 is tested.
    const int lastId = type == Var::FESTIVAL_ITEM_TYPE_ALPHABET ? int(Var::CUR_LETTES.size()) - 1 : 0;
    for (int id = 0; id <= lastId; ++id) {
      addName([&](auto icon) { SpriteName::UpdateUISpriteName(type, id, icon); });
      addName([&](auto icon) { SpriteName::UpdateUISpriteName_S(type, id, icon); });
      addName([&](auto icon) { SpriteName::UpdateUISpriteName_B(type, id, icon); });
    }
  }
  for (int level = 1; level <= VipBonusData::kTopCard; ++level) {
    addName([&](auto card) { SpriteName::UpdateVipSprite(card, level); });
    addName([&](auto card) { SpriteName::UpdateVipSpriteSmall(card, level); });
  }
  // 8-ball, 9-ball and tournaments
  for (int mode : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 100, 101, 102, 103, 104, 105, 200, 201, 202})
    addName([&](auto logo) { SpriteName::UpdateVsModeSpriteName(mode, logo); });
  for (int mode : {Var::TYPE_8BALL_START_ID, Var::TYPE_9BALL_START_ID, Var::TYPE_8BALL_TOUR_START_ID}) {
    addName([&](auto title) { SpriteName::UpdateVsModeTitleSpriteName(mode, title, {}); });
    addName([&](auto title) { SpriteName::UpdateVsModeTitleSpriteName(mode, {}, title); });
  }
  for (const char* name :
       {SpriteName::ON_BTN, SpriteName::OFF_BTN, SpriteName::LIGTH_BG, SpriteName::UNLIGTH_BG,
        SpriteName::FACEBOOK_CONNECTED, SpriteName::FACEBOOK_DISCONNECTED, SpriteName::SMALL_COLOR,
        SpriteName::BIG_COLOR, SpriteName::EIGHT_COLOR, SpriteName::PAGE_UP, SpriteName::PAGE_DOWN})
    usedNames.insert(WithoutAtlas(name));
  for (const char* cueClass : SpriteName::CUE_LV_SPRITE_NAMES) usedNames.insert(cueClass);

  // These sprites are added with the features that show them. Remove a name here when you add its sprite.
  const std::set<std::string> missingSprites = {
      "On_BTN",           "Off_BTN",          "Lightblue_BTN",    "Lightgray_BTN",
      "Connected_BTN",    "Disconnected_BTN", "S_Fragment0",      "TG_Reward_A_ICON",
      "TG_Reward_B_ICON", "TG_Reward_C_ICON", "TG_Reward_S_ICON", "Xmas_Frame_Reward_ICON"};
  const auto existing = ExistingSprites();
  for (const auto& name : usedNames)
    EXPECT_TRUE(existing.contains(name) || missingSprites.contains(name)) << name;
}

}  // namespace
