/*
 * Turns the server's item messages into the common reward form and finds the name that the player
 * sees. Both `ConvertFrom` methods share `Convert`. `Name` uses fixed words for currencies and
 * looks up items such as cues and boxes in their tables by `Id`.
 */
#include "dialogs/rewards/RewardItem1.h"

#include "core/values/Var.h"
#include "data/tables/items/AvatarFrameData.h"
#include "data/tables/items/AvatarIconData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/items/TableData.h"
#include "proto/shared.h"

namespace {
// With `num` 400, `pre_num` 200 and `vip_bet` 2, the reward has a VIP part of 200. Without
// `pre_num`, `PreNum` becomes 400 too, and `HasVipPart` returns false.
template <class Item>
RewardItem1 Convert(const Item& item) {
  // Without a VIP bonus, the server may leave out `pre_num`. Then it is `num`, not 0.
  return {item.type(), item.id(), item.num(), item.has_pre_num() ? item.pre_num() : item.num(),
          item.vip_bet()};
}

/// Returns the name from a table's row; empty for null. Depending on the table, the member is m_Name or
/// m_name.
template <class Row>
std::string NameOf(const Row* row) {
  // The test happens at compile time for each row type, so the branch with the member that the row
  // lacks is never compiled.
  if constexpr (requires { row->m_Name; })
    return row ? row->m_Name : "";
  else
    return row ? row->m_name : "";
}
}  // namespace

RewardItem1 RewardItem1::ConvertFrom(const CCItem& item) { return Convert(item); }
RewardItem1 RewardItem1::ConvertFrom(const CCItemEx& item) {
  constexpr int kNothingReplaced = -1;
  RewardItem1 reward = Convert(item);
  // A `CCItem` has no such step, so its rewards keep the default, false.
  reward.ReplacesOwned = item.old_type() != kNothingReplaced;
  return reward;
}

// Both types are treated as coins when the icon is chosen, when the reward flies to its balance
// and when the coin effect starts.
bool RewardItem1::IsCoins() const {
  return Type == Var::ITEM_TYPE_COIN || Type == Var::ITEM_TYPE_CHIP_PROMOTION;
}

std::string RewardItem1::Name() const {
  // Only exactly 1 is singular: 1 gives "Coin", while 0 and 5000 give "Coins".
  const auto plural = [this](std::string name) { return Num == 1 ? name : name + "s"; };
  switch (Type) {
    case Var::ITEM_TYPE_COIN:
    case Var::ITEM_TYPE_CHIP_PROMOTION:
      return plural("Coin");
    case Var::ITEM_TYPE_GEM:
      return plural("Gem");
    case Var::ITEM_TYPE_PLAY_SPIN:
      return plural("Free Spin");
    case Var::ITEM_TYPE_CUE_FRAG_COIN:
      return plural("Piece Coin");
    case Var::ITEM_TYPE_CUE:
      return NameOf(CueData::GetCueDataById(Id));
    case Var::ITEM_TYPE_TABLE:
      return NameOf(TableData::GetTableDataById(Id));
    case Var::ITEM_TYPE_BOX:
      return NameOf(BoxData::GetBoxDataById(Id));
    case Var::ITEM_TYPE_FRAGMENT:
      return NameOf(FragmentData::GetDataById(Id));
    case Var::ITEM_TYPE_ICON:
      return NameOf(AvatarIconData::GetAvatarIconDataById(Id));
    case Var::ITEM_TYPE_FESTIVAL_SPIN:
      return plural("Festival Spin");
    case Var::ITEM_TYPE_ICON_FRAME:
      return NameOf(AvatarFrameData::GetDataById(Id));
    case Var::ITEM_TYPE_RANDOM_CUE_C:
      return "Class C Cue";
    case Var::ITEM_TYPE_RANDOM_CUE_B:
      return "Class B Cue";
    case Var::ITEM_TYPE_RANDOM_CUE_A:
      return "Class A Cue";
    case Var::ITEM_TYPE_RANDOM_CUE_S:
      return "Class S Cue";
    case Var::ITEM_TYPE_HAMPER_COIN:
      return plural("Voucher");
    case Var::FESTIVAL_ITEM_TYPE_COIN:
      return plural("Festival Coin");
    case Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN:
      return "Gingerbread";
    case Var::FESTIVAL_ITEM_TYPE_BOX:
      return "Letter Box";
    case Var::FESTIVAL_ITEM_TYPE_ALPHABET:
      // `Id` is an index from 0 here, not a table id. An index outside the list gives an empty
      // name.
      return Id >= 0 && size_t(Id) < Var::CUR_LETTES.size()
                 ? std::string("Letter ") + Var::CUR_LETTES[size_t(Id)]
                 : "";
  }
  // A type without a case has an empty name, like an id that its table doesn't know.
  return "";
}
