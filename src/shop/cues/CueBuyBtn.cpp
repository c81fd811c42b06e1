/*
 * Runs the one button of a cue, whose look and effect depend on what the player owns. `StateOf`
 * derives the state from the player's data and the cue's record. `UpdateUI` turns it into a look
 * and remembers the cue's id, and `OnBtnResponse` derives it again on a click, so the button acts
 * on the current data even if its look is older. `UpdateUI` must run before the first click, since
 * it sets the cue.
 */
#include "shop/cues/CueBuyBtn.h"

#include <fmt/format.h>

#include <algorithm>

#include "analytics/Flurry.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "net/DealMgr.h"
#include "shop/cues/CueGroupCtr.h"
#include "ui/MenuLink.h"
#include "ui/SpriteName.h"

namespace {
/// The look of the button when it shows a word instead of a price.
struct TextLook {
  const char *word, *sprite;
  Color textColor, outlineColor;
  float outlineWidth;
};
constexpr Color kLight{1, 0.973f, 0.902f, 1}, kDark{0.165f, 0.086f, 0, 1};
constexpr TextLook kUse{"Use", "kit:btn_blue", kLight, {0.039f, 0.149f, 0.345f, 1}, 1.5f};
constexpr TextLook kInUse{"In use", "kit:btn_grey", kLight, {0.137f, 0.165f, 0.247f, 1}, 1.5f};
constexpr TextLook kCompose{"Get it!", "kit:btn_yellow", kDark, kDark, 0};
}  // namespace

// The order of the tests matters. Ownership comes first, so an owned cue is never locked or for
// sale. A cue from boxes is decided next and ignores the player's level. For the rest, a cue with
// unlock level 10 is `Locked` at level 9 and `Buy` at level 10.
CueBuyBtn::State CueBuyBtn::StateOf(const CueData& cue) {
  const GameData& data = GameData::Instance();
  if (data.assetData.IsOwnCue(cue)) return data.playerData.cue_id == cue.m_Id ? State::InUse : State::Use;
  if (cue.m_Type == CueData::TYPE_BOX)
    return data.assetData.IsCanCompose(cue) ? State::Compose : State::GetBox;
  return data.playerData.lv < cue.m_UnlockLv ? State::Locked : State::Buy;
}

void CueBuyBtn::Create() {
  node().get<Button>()->onClick.connect(*this, [this] { OnBtnResponse(); });
}

void CueBuyBtn::UpdateUI(const CueData& cue) {
  cueId_ = cue.m_Id;
  const State state = StateOf(cue);
  // Null for `Buy`, `Locked` and `GetBox`, which show a group of nodes instead of a word.
  const TextLook* look = state == State::Use       ? &kUse
                         : state == State::InUse   ? &kInUse
                         : state == State::Compose ? &kCompose
                                                   : nullptr;
  price->setActive(state == State::Buy);
  lock->setActive(state == State::Locked);
  box->setActive(state == State::GetBox);
  word->node().setActive(look != nullptr);
  Sprite& button = *node().get<Sprite>();
  if (look) {
    word->setText(look->word);
    // One label serves all three words, so each look sets every property that another may have
    // changed.
    word->color = look->textColor;
    word->outlineColor = look->outlineColor;
    word->outline = look->outlineWidth;
    button.setSprite(look->sprite);
  } else {
    button.setSprite(state == State::Locked   ? "kit:btn_grey"
                     : state == State::GetBox ? "kit:btn_blue"
                                              : "kit:btn_green");
  }
  // Fills the price and the locked group alike; the state has already decided which of them is
  // visible.
  for (const auto& icon : {priceIcon, lockIcon}) icon->setSprite(SpriteName::CurrencyIcon(cue.m_PriceType));
  for (const auto& label : {amount, lockAmount}) label->setText(StrUtil::GetNumWithComma(cue.m_Price));
  lockLevel->setText(cue.Str_UnlockLv);
  // The same step from level to box as in `CueDlgCtr`: a cue of level 3 shows "items:Box2".
  boxIcon->setSprite(fmt::format("items:Box{}", std::clamp(cue.m_Level - 1, 0, 2)));

  // If the player has too few coins or gems, a click opens the store. The store doesn't sell piece coins, so
  // the button is disabled if the player has too few of them.
  const bool lacksPieceCoins = state == State::Buy && cue.m_PriceType == Var::ITEM_TYPE_CUE_FRAG_COIN &&
                               GameData::Instance().playerData.cuePieceNum < cue.m_Price;
  // With a price of 50 piece coins, 49 disable the button and 50 don't. A locked cue stays
  // clickable whatever the balance, because the test applies only to `Buy`.
  node().get<Button>()->setClickable(state != State::InUse && !lacksPieceCoins);
}

void CueBuyBtn::OnBtnResponse() {
  const CueData& cue = *CueData::GetCueDataById(cueId_);
  DealMgr& deals = DealMgr::Instance();
  switch (StateOf(cue)) {
    case State::InUse:
      return;
    case State::Use:
      return CueGroupCtr::ChangeUsingCue(cueId_);
    case State::Locked:
    case State::Buy:
      // `Locked` and `Buy` share this path: the level is checked before the money, and `BuyCue`
      // runs only if both suffice.
      if (!deals.IsLvEnough(cue.m_UnlockLv)) return;
      if (!deals.CheckCanBuy(cue.m_PriceType, cue.m_Price)) {
        // `CheckCanBuy` has opened the store, except for piece coins.
        const bool hasStoreOpened = cue.m_PriceType != Var::ITEM_TYPE_CUE_FRAG_COIN;
        if (hasStoreOpened) Flurry::LogStoreOpened(Flurry::CHARGESOURCE_CUE);
        return;
      }
      return deals.BuyCue(cue);
    case State::Compose:
      return deals.ComposeCue(cue);
    case State::GetBox:
      // `addShopTypes` registers this link, which opens `BuyCueBoxDlgCtr`.
      return MenuLink::Open("cue boxes");
  }
}
