#include "ui/SpriteName.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "core/values/Var.h"
#include "engine/io/Files.h"
#include "engine/play/Stage.h"
#include "engine/scene/Resources.h"

namespace {

std::set<std::string> Drawn() {
  std::set<std::string> drawn;
  for (const char* folder : {"/atlas", "/bundles"})
    for (const auto& file : std::filesystem::recursive_directory_iterator(assetRoot() + folder)) {
      if (file.path().extension() != (folder == std::string("/atlas") ? ".json" : ".atlas")) continue;
      const auto atlas = nlohmann::json::parse(*readFile(file.path()));
      for (const auto& sprite : atlas.at("sprites").items()) drawn.insert(sprite.key());
    }
  return drawn;
}

std::string WithoutAtlas(const std::string& name) { return name.substr(name.find(':') + 1); }

TEST(SpriteNames, ExistOrAreListedAsMissing) {
  Stage stage;
  Sprite& sprite = Node::create("icon").add<Sprite>();
  std::set<std::string> named;
  const auto note = [&](auto set) {
    sprite.spriteName.clear();
    set(Ref<Sprite>(&sprite));
    const std::string name = WithoutAtlas(sprite.spriteName);
    if (!name.empty()) named.insert(name);
  };
  for (int type = 0; type <= 2003; ++type) {
    if (type == Var::ITEM_TYPE_CUE) continue;  // its sprites are named in the table of cues
    const int last = type == Var::FESTIVAL_ITEM_TYPE_ALPHABET ? int(Var::CUR_LETTES.size()) - 1 : 0;
    for (int id = 0; id <= last; ++id) {
      note([&](auto icon) { SpriteName::UpdateUISpriteName(type, id, icon); });
      note([&](auto icon) { SpriteName::UpdateUISpriteName_S(type, id, icon); });
      note([&](auto icon) { SpriteName::UpdateUISpriteName_B(type, id, icon); });
    }
  }
  for (int level = 1; level <= 6; ++level) {
    note([&](auto card) { SpriteName::UpdateVipSprite(card, level); });
    note([&](auto card) { SpriteName::UpdateVipSpriteSmall(card, level); });
  }
  for (int mode : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 100, 101, 102, 103, 104, 200, 201, 202})
    note([&](auto logo) { SpriteName::UpdateVsModeSpriteName(mode, logo); });
  for (int mode : {0, 100, 200}) {
    note([&](auto title) { SpriteName::UpdateVsModeTitleSpriteName(mode, title, {}); });
    note([&](auto title) { SpriteName::UpdateVsModeTitleSpriteName(mode, {}, title); });
  }
  for (const char* name :
       {SpriteName::ON_BTN, SpriteName::OFF_BTN, SpriteName::LIGTH_BG, SpriteName::UNLIGTH_BG,
        SpriteName::FACEBOOK_CONNECTED, SpriteName::FACEBOOK_DISCONNECTED, SpriteName::SMALL_COLOR,
        SpriteName::BIG_COLOR, SpriteName::EIGHT_COLOR, SpriteName::PAGE_UP, SpriteName::PAGE_DOWN})
    named.insert(WithoutAtlas(name));
  for (const char* sign : SpriteName::CUE_LV_SPRITE_NAMES) named.insert(sign);

  // These sprites are added with the features that show them. Remove a name here when you add its sprite.
  const std::set<std::string> toCome = {"On_BTN",
                                        "Off_BTN",
                                        "Lightblue_BTN",
                                        "Lightgray_BTN",  // switches
                                        "Connected_BTN",
                                        "Disconnected_BTN",  // Facebook
                                        "S_Fragment0",       // a piece in a match
                                        "TG_Reward_A_ICON",
                                        "TG_Reward_B_ICON",
                                        "TG_Reward_C_ICON",
                                        "TG_Reward_S_ICON",
                                        "Xmas_Frame_Reward_ICON"};
  const auto drawn = Drawn();
  for (const auto& name : named) EXPECT_TRUE(drawn.contains(name) || toCome.contains(name)) << name;
}

}  // namespace
