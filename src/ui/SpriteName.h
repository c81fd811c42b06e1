#pragma once
#include <array>
#include <string>

#include "engine/ui/Widget.h"

/// Names of sprites in the atlases, and functions that put an item's icon on a sprite. Except for
/// `UpdateFlag`, they ignore a null sprite.
struct SpriteName {
  static constexpr const char* COIN = "Coin";
  static constexpr const char* GEM = "GEM";
  static constexpr const char* CUE = "Cue";
  static constexpr const char* BOX = "Box";
  static constexpr const char* Fragment = "Fragment";
  static constexpr const char* PURCHASE_PRICE = "Price";
  static constexpr const char* ON_BTN = "On_BTN";
  static constexpr const char* OFF_BTN = "Off_BTN";
  static constexpr const char* LIGTH_BG = "Lightblue_BTN";
  static constexpr const char* UNLIGTH_BG = "Lightgray_BTN";
  static constexpr const char* FACEBOOK_CONNECTED = "Connected_BTN";
  static constexpr const char* FACEBOOK_DISCONNECTED = "Disconnected_BTN";
  static constexpr const char* AVATAR_ICON = "Avatar_";             ///< followed by the id
  static constexpr const char* AVATAR_FRAME_ICON = "Avatar_Frame";  ///< followed by the id
  static constexpr const char* TABLE = "Table_icon";
  static constexpr const char* TABLE_NAME = "Table_name";
  static constexpr const char* COIN_BIG = "Coin_heap";
  static constexpr const char* GEM_BIG = "Gem_icon0";
  static constexpr const char* FREE_SLOT = "S_Freeslot";
  static constexpr const char* S_COIN = "S_Coins";
  static constexpr const char* S_GEM = "S_Gem";
  static constexpr const char* S_FRAGMENT = "S_Fragment";
  static constexpr const char* S_CUE = "S_Cue";
  // Icons for the player's balls: solids (1 to 7), stripes (9 to 15), the 8-ball.
  static constexpr const char* SMALL_COLOR = "ball_icon0";
  static constexpr const char* BIG_COLOR = "ball_icon14";
  static constexpr const char* EIGHT_COLOR = "ball_icon7";
  static constexpr const char* SHARE_ICON = "Share_icon";
  static constexpr const char* logo_Names_9Ball = "mode9ball_icon";
  // Page dots. PAGE_UP is the selected dot, which the atlas calls "Page_down".
  static constexpr const char* PAGE_UP = "shop:Page_down";
  static constexpr const char* PAGE_DOWN = "shop:Page_up";

  /// By cue class, 0 to 3.
  static constexpr std::array<const char*, 4> CUE_LV_SPRITE_NAMES = {"class_c", "class_b", "class_a",
                                                                     "class_s"};
  /// By index of the 8-ball mode.
  static constexpr std::array<const char*, 16> logo_Names_8Ball_1v1 = {
      "Allin_icon",  "Beginner_icon",     "Junior_icon", "Nomal_icon",  "Senior_icon", "Expert_icon",
      "Master_icon", "Grand_mastet_icon", "Epic_icon",   "Legend_icon", "Allin_icon",  "Junior_icon",
      "Nomal_icon",  "Senior_icon",       "Expert_icon", "Epic_icon"};
  /// By index of the tournament.
  static constexpr std::array<const char*, 3> logo_Names_8Ball_Tour = {"Epic_icon", "Grand_mastet_icon",
                                                                       "Legend_icon"};

  /// Sets the icon of an item (Var::ITEM_TYPE_...) in the size for menus, matches (S) or rewards (B). If the
  /// type has no icon in that size, the sprite doesn't change.
  static void UpdateUISpriteName(int type, int id, const Ref<Sprite>& sprite);
  static void UpdateUISpriteName_S(int type, int id, const Ref<Sprite>& sprite);
  static void UpdateUISpriteName_B(int type, int id, const Ref<Sprite>& sprite);
  /// Returns whether festival coins are the flowers of midsummer. Otherwise, their icon is the stocking of
  /// the winter festival.
  static inline bool (*areFestivalCoinsFlowers)() = [] { return false; };
  /// Sets the image of a cue. A cue without an image gets that of Var::INSTEAD_CUE_ID.
  static void SetCueSprite(const Ref<Sprite>& sprite, int id);
  static const char* GetSpriteNameByType_Big(int type);  ///< for coins and gems; "" for other types
  static const char* CurrencyIcon(int type);  ///< the icon beside an amount: coins, gems or piece coins

  /// Sets the image of a VIP card. `level`: the number of the card, 1 to 6 (VipBonusData::CardOf).
  static void UpdateVipSprite(const Ref<Sprite>& sprite, int level);
  static void UpdateVipSpriteSmall(const Ref<Sprite>& sprite, int level);

  /// Shows the flag of a player's country, or hides the sprite if the player has no country.
  static void UpdateFlag(const Ref<Sprite>& sprite, int region);

  /// `type`: Var::TYPE_8BALL_1V1, TYPE_8BALL_TOUR, TYPE_9BALL_1V1; `id`: the index of the mode within its
  /// type.
  static void UpdateVsLogoName(int type, int id, const Ref<Sprite>& sprite);
  /// Sets the logo of a mode. For a tournament, adds its name below the logo.
  static void UpdateVsModeSpriteName(int modeId, const Ref<Sprite>& sprite);
  static void UpdateVsModeTitleSpriteName(int modeId, const Ref<Sprite>& title_8_9,
                                          const Ref<Sprite>& title_1v1_tour);

  /// Sets an image in its natural size.
  static void SetSprite(const Ref<Sprite>& sprite, const std::string& spriteName);
  static void UpdateSpriteOriginalSize(const Ref<Sprite>& sprite);
};
