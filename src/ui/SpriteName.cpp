/*
 * Turns item types, mode ids and card levels into sprite names and puts the image on a sprite. The
 * three item functions share `SetIcon`, which finds the row of the type, picks the column for the
 * size and fills in the id. The mode functions split `modeId` into ranges and hand an index within
 * the range to `UpdateVsLogoName`. Where an item or mode has no match, the sprite keeps its
 * earlier image.
 */
#include "ui/SpriteName.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/items/TableData.h"
#include "data/tables/play/CountryData.h"
#include "engine/scene/Node.h"

namespace {
/// The icons of an item, for menus, matches and rewards; null: no icon. "{}" stands for the item's id. The
/// name of an atlas that is loaded on first use comes first: "Atlas:sprite". MidsummerAtlas belongs to the
/// winter festival, in spite of its name, and MeadowAtlas to the midsummer festival.
struct ItemIcon {
  int type;
  const char *menu, *small, *big;
};
// The search takes the first row with a matching type, so a second row for the same type would
// have no effect.
constexpr ItemIcon kItemIcons[] = {
    {Var::ITEM_TYPE_COIN, "Coin", "S_Coins", "Coin_heap"},
    {Var::ITEM_TYPE_GEM, "GEM", "S_Gem", "Gem_icon0"},
    {Var::ITEM_TYPE_PLAY_SPIN, "S_Freeslot", nullptr, "S_Freeslot"},
    {Var::ITEM_TYPE_CUE_FRAG_COIN, "CP_ICON", nullptr, "CP_L_ICON"},
    {Var::ITEM_TYPE_CUE, "S_Cue{}", "S_Cue{}", "S_Cue{}"},
    {Var::ITEM_TYPE_TABLE, "Table_icon{}", "Table_icon{}", "Table_icon{}"},
    {Var::ITEM_TYPE_BOX, "Box{}", "Box{}", "Box{}"},
    {Var::ITEM_TYPE_FRAGMENT, "Fragment{}", "S_Fragment{}", "Fragment{}"},
    {Var::ITEM_TYPE_ICON, "Avatar_{}", "Avatar_{}", "Avatar_{}"},
    {Var::ITEM_TYPE_ICON_FRAME, "Avatar_Frame{}", nullptr, "MidsummerAtlas:Xmas_Frame_Reward_ICON"},
    {Var::ITEM_TYPE_CHIP_PROMOTION, nullptr, nullptr, "Coin_heap"},
    {Var::ITEM_TYPE_RANDOM_CUE_C, nullptr, nullptr, "TG_Reward_C_ICON"},
    {Var::ITEM_TYPE_RANDOM_CUE_B, nullptr, nullptr, "TG_Reward_B_ICON"},
    {Var::ITEM_TYPE_RANDOM_CUE_A, nullptr, nullptr, "TG_Reward_A_ICON"},
    {Var::ITEM_TYPE_RANDOM_CUE_S, nullptr, nullptr, "TG_Reward_S_ICON"},
    {Var::ITEM_TYPE_HAMPER_COIN, "DailyEventAtlas:AC_Star_ICON", "DailyEventAtlas:AC_Star_ICON",
     "DailyEventAtlas:AC_Star_ICON"},
    {Var::FESTIVAL_ITEM_TYPE_COIN, "MidsummerAtlas:Xmas_stocking_ICON", "MidsummerAtlas:Xmas_stocking_ICON",
     "MidsummerAtlas:Xmas_stocking_ICON"},
    {Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, "MidsummerAtlas:Xmas_Gingerbread_ICON", nullptr,
     "MidsummerAtlas:Xmas_Gingerbread_ICON"},
    {Var::FESTIVAL_ITEM_TYPE_ALPHABET, "MidsummerAtlas:Xmas_{}_ICON", nullptr, "MidsummerAtlas:Xmas_{}_ICON"},
};

// `size` is a pointer to a member that selects the column: menu, small or big. The public
// functions differ mainly in the one they pass.
void SetIcon(int type, int id, const char* ItemIcon::*size, const Ref<Sprite>& sprite) {
  const auto* icon =
      std::find_if(std::begin(kItemIcons), std::end(kItemIcons), [&](auto& i) { return i.type == type; });
  // The order matters: the row may be read only after the test for the end of the table.
  if (!sprite || icon == std::end(kItemIcons) || !(icon->*size)) return;
  // The flower replaces the stocking in all three sizes, so it needs no column of its own.
  if (type == Var::FESTIVAL_ITEM_TYPE_COIN && SpriteName::areFestivalCoinsFlowers())
    return sprite->setSprite("MeadowAtlas:Coco_ICON");
  std::string idText = std::to_string(id);
  if (type == Var::FESTIVAL_ITEM_TYPE_ALPHABET) {
    // For this type the id is an index into the letters, and the letter goes into the name instead
    // of the number. An index out of range leaves the sprite as it was.
    if (id < 0 || size_t(id) >= Var::CUR_LETTES.size()) return;
    idText = Var::CUR_LETTES[size_t(id)];
  }
  // The image is looked up before it is set: for cue 7 that is "S_Cue7". If the atlases don't have
  // it, the substitute's id goes into the same pattern.
  if (type == Var::ITEM_TYPE_CUE && !atlases().find(SpriteName::S_CUE + idText).sprite)
    idText = std::to_string(Var::INSTEAD_CUE_ID);  // a festival's cue whose image isn't downloaded yet
  // `fmt::runtime` is needed because the pattern is chosen at run time. Fragment 3 in the small
  // size gives "S_Fragment3"; a pattern without "{}", such as "S_Coins", ignores the id.
  sprite->setSprite(fmt::format(fmt::runtime(icon->*size), idText));
}

/// Does nothing if no mode has this index.
template <size_t N>
void SetLogo(const std::array<const char*, N>& logos, int index, const Ref<Sprite>& sprite) {
  if (index >= 0 && size_t(index) < N) sprite->setSprite(logos[size_t(index)]);
}
}  // namespace

void SpriteName::UpdateUISpriteName(int type, int id, const Ref<Sprite>& sprite) {
  SetIcon(type, id, &ItemIcon::menu, sprite);
}
void SpriteName::UpdateUISpriteName_S(int type, int id, const Ref<Sprite>& sprite) {
  SetIcon(type, id, &ItemIcon::small, sprite);
}
void SpriteName::UpdateUISpriteName_B(int type, int id, const Ref<Sprite>& sprite) {
  constexpr int kFestivalFrame = 6;  // the festival's avatar frame, the only one with a large icon
  // The large column holds one fixed image, so other frames use the menu pattern: id 3 gives
  // "Avatar_Frame3".
  if (type == Var::ITEM_TYPE_ICON_FRAME && id != kFestivalFrame) return UpdateUISpriteName(type, id, sprite);
  // A table's large icon is numbered by `m_IconId`, which needn't equal the table's id. Without a
  // data row, the id itself is used.
  const TableData* table = type == Var::ITEM_TYPE_TABLE ? TableData::GetTableDataById(id) : nullptr;
  SetIcon(type, table ? table->m_IconId : id, &ItemIcon::big, sprite);
}

void SpriteName::SetCueSprite(const Ref<Sprite>& sprite, int id) {
  if (!sprite) return;
  // This is the "Cue" series of images, such as "Cue7", not the "S_Cue" series of the item icons.
  const std::string name = CUE + std::to_string(id);
  sprite->setSprite(atlases().find(name).sprite ? name : CUE + std::to_string(Var::INSTEAD_CUE_ID));
}

const char* SpriteName::GetSpriteNameByType_Big(int type) {
  return type == Var::ITEM_TYPE_COIN ? COIN_BIG : type == Var::ITEM_TYPE_GEM ? GEM_BIG : "";
}

const char* SpriteName::CurrencyIcon(int type) {
  // Any type other than gems and cue pieces falls through to the coin.
  return type == Var::ITEM_TYPE_GEM             ? "kit:gem"
         : type == Var::ITEM_TYPE_CUE_FRAG_COIN ? "kit:piece"
                                                : "kit:coin";
}

void SpriteName::UpdateVipSprite(const Ref<Sprite>& sprite, int level) {
  // The 0 belongs to the pattern, so the level must be a single digit: 3 gives
  // "vip:VIP_Card_03_ICON".
  if (sprite) sprite->setSprite(fmt::format("vip:VIP_Card_0{}_ICON", level));
}
void SpriteName::UpdateVipSpriteSmall(const Ref<Sprite>& sprite, int level) {
  if (sprite) sprite->setSprite(fmt::format("VIP_Card_S_0{}_ICON", level));
}

void SpriteName::UpdateFlag(const Ref<Sprite>& sprite, int region) {
  const std::string country = CountryData::GetIconNameById(region);
  // Set on each call, so a sprite that was switched off for one player comes back for the next who
  // has a country.
  sprite->setEnabled(!country.empty());  // not its node, which becomes active when the screen is shown again
  if (!country.empty()) sprite->setSprite("flags:" + country);
}

void SpriteName::UpdateVsLogoName(int type, int id, const Ref<Sprite>& sprite) {
  if (!sprite) return;
  // Other types match no case and leave the logo unchanged.
  switch (type) {
    case Var::TYPE_8BALL_1V1:
      return SetLogo(logo_Names_8Ball_1v1, id, sprite);
    case Var::TYPE_8BALL_TOUR:
      return SetLogo(logo_Names_8Ball_Tour, id, sprite);
    // The name is built from the index rather than taken from a list, so no range is checked here:
    // 2 gives "mode9ball_icon2".
    case Var::TYPE_9BALL_1V1:
      return sprite->setSprite(logo_Names_9Ball + std::to_string(id));
  }
}

void SpriteName::UpdateVsModeSpriteName(int modeId, const Ref<Sprite>& sprite) {
  constexpr const char* kName = "T8_Name";
  // Ids from `TYPE_9BALL_TOUR_START_ID` on have no logo here. Below it, the ranges follow in the
  // order 8-ball, 9-ball, 8-ball tournaments, and the tests rely on that order.
  if (!sprite || modeId < 0 || modeId >= Var::TYPE_9BALL_TOUR_START_ID) return;
  Node* name = sprite->node().find(kName);  // left over if this card has shown a tournament before
  if (modeId < Var::TYPE_8BALL_TOUR_START_ID) {
    if (name) name->destroy();
    if (modeId < Var::TYPE_9BALL_START_ID) return UpdateVsLogoName(Var::TYPE_8BALL_1V1, modeId, sprite);
    return UpdateVsLogoName(Var::TYPE_9BALL_1V1, modeId - Var::TYPE_9BALL_START_ID, sprite);
  }
  const int index = modeId - Var::TYPE_8BALL_TOUR_START_ID;
  UpdateVsLogoName(Var::TYPE_8BALL_TOUR, index, sprite);
  // A name left from an earlier tournament is reused, so the card doesn't collect several.
  if (!name) name = &Node::create(kName, &sprite->node());
  name->setPosition({0, -37, 0});  // below the logo
  Sprite& label = name->getOrAdd<Sprite>();
  label.depth = sprite->depth + 1;
  // `kName` is both the node's name and the start of the sprite's name: index 1 gives the logo
  // "Grand_mastet_icon" with "T8_Name1" below it.
  SetSprite(&label, kName + std::to_string(index));
}

void SpriteName::UpdateVsModeTitleSpriteName(int modeId, const Ref<Sprite>& title_8_9,
                                             const Ref<Sprite>& title_1v1_tour) {
  // The upper bound keeps tournaments out, so they get the 8-ball title.
  const bool isNineBall = modeId >= Var::TYPE_9BALL_START_ID && modeId < Var::TYPE_8BALL_TOUR_START_ID;
  if (modeId >= 0 && modeId < Var::TYPE_9BALL_TOUR_START_ID) {
    if (title_8_9) title_8_9->setSprite(isNineBall ? "duel:9ball_title" : "duel:8ball_title");
    if (title_1v1_tour)
      title_1v1_tour->setSprite(modeId < Var::TYPE_8BALL_TOUR_START_ID ? "duel:1v1_Title"
                                                                       : "duel:Tournament_Title");
  }
  // Runs for an unknown mode too, and then resizes the titles to the images they already have.
  UpdateSpriteOriginalSize(title_8_9);
  UpdateSpriteOriginalSize(title_1v1_tour);
}

void SpriteName::SetSprite(const Ref<Sprite>& sprite, const std::string& spriteName) {
  if (!sprite) return;
  sprite->setSprite(spriteName);
  UpdateSpriteOriginalSize(sprite);
}

void SpriteName::UpdateSpriteOriginalSize(const Ref<Sprite>& sprite) {
  // Without art there is no natural size to take, so the sprite keeps its current one.
  if (sprite && sprite->hasArt()) sprite->takeNaturalSize();
}
