/*
 * Fills the VIP page and the table of all privileges with their factors for each card. Both pages
 * read the player's record anew at each refresh and keep no copy of it. Levels in the record begin
 * at 0, while cards begin at 1 and arrays at 0 again, so the code converts with `CardOf` and then
 * subtracts 1 for an index. The VIP page, the table's rows and the dialog for a new card share
 * `VipPrivilegeItem::SetIcon`.
 */
#include "offers/vip/VipViews.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "offers/vip/VipModule.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
/// Icons by the privilege's id: emojis or sprites.
constexpr const char* kIcons[] = {"kit:coin", "kit:gem", "🎡", "⏱", "🍿", "🌟", "🎟", "🎫", "🧺", "🎁"};
/// The privileges on the VIP page: those that the player uses every day.
constexpr int kShownPrivileges[] = {Var::VIP_BONUS_ID_HOURLY_FREE_CHIPS, Var::VIP_BONUS_ID_DAILY_BONUS,
                                    Var::VIP_BONUS_ID_WATCH_VIDEO, Var::VIP_BONUS_ID_SPIN_PRIZE};

// Builds a temporary model, so the module's own model and its note of an upgrade stay untouched.
// The first update of a model never counts as an upgrade.
VipModel CurrentVip() {
  const VipData& vip = GameData::Instance().playerData.vipData;
  VipModel model;
  model.Update(vip.level, vip.exp);
  return model;
}
}  // namespace

void VipView::Refresh() {
  const VipModel vip = CurrentVip();  // its `Level` is the card, from 1; `VipData::level` begins at 0
  const bool isTop = vip.NextLevelNeedPoints < 0;
  const std::string currentPoints = StrUtil::GetNumWithComma(vip.CurrPoints);
  SpriteName::UpdateVipSprite(card, vip.Level);
  level->setText("VIP Level " + std::to_string(vip.Level));
  points->setText(isTop ? "VIP Points: " + currentPoints
                        : "VIP Points: " + currentPoints + " / " +
                              StrUtil::GetNumWithComma(vip.NextLevelNeedPoints));
  SpriteName::UpdateVipSpriteSmall(nextCard, std::min(vip.Level + 1, VipBonusData::kTopCard));
  // The points may already exceed the goal while the record still has the old level; the
  // difference then stays at 0 instead of turning negative.
  nextText->setText(isTop ? "This is the highest card"
                          : StrUtil::GetNumWithComma(std::max(vip.NextLevelNeedPoints - vip.CurrPoints, 0)) +
                                " points to the next card");
  const float progress = isTop ? 1 : float(vip.CurrPoints) / float(vip.NextLevelNeedPoints);
  // With 8 balls and 500 of 2000 points, progress is 0.25 and `lastLit` is 2, so three balls light
  // up. At the highest card, progress is 1 and all of them do.
  const int lastLit = int(progress * float(balls.size()));  // the first ball is always lit
  for (size_t i = 0; i < balls.size(); ++i) SetItemVisible(balls[i], int(i) <= lastLit);
  for (size_t i = 0; i < std::min(gains.size(), std::size(kShownPrivileges)); ++i) {
    const VipBonusData* row = VipBonusData::GetDataById(kShownPrivileges[i]);
    if (!row) continue;
    VipPrivilegeItem::SetIcon(*gains[i]->find("icon"), row->m_Id);
    gains[i]->find("name")->get<Label>()->setText(row->m_Name);
    const VipData& record = GameData::Instance().playerData.vipData;
    const float factor = VipBonusData::GetPlayerBonusRatio(row->m_Id, record.level, record.exp);
    const float nextFactor =
        VipBonusData::GetVipBonusRatio(row->m_Id, VipBonusData::CardOf(record.level) + 1);
    // A factor of 1 means no bonus. The next card's factor is then shown instead, marked as such.
    gains[i]->find("factor")->get<Label>()->setText(factor > 1 ? VipBonusData::FactorText(factor)
                                                               : "[c9d5ff]Next[-] " +
                                                                     VipBonusData::FactorText(nextFactor));
  }
}

void VipView::OnShowPrivilege() { DlgPanelCtr::Open<VipPrivilegeView>(0.3f); }

void VipPrivilegeItem::SetIcon(Node& icon, int id) {
  // An id without an entry in `kIcons` gets the gift, so a new row in the table still has an icon.
  const std::string_view image = id >= 0 && size_t(id) < std::size(kIcons) ? kIcons[id] : "🎁";
  const bool isSprite = image.starts_with("kit:");
  Label& text = icon.getOrAdd<Label>();
  Node* picture = icon.find("picture");
  // The child for sprites is created once and found again at later calls, so a node can be given
  // another icon at any time.
  if (!picture) {
    picture = &Node::create("picture", &icon);
    picture->add<Sprite>().size = {26, 26};
  }
  // Label and picture exclude each other: a sprite empties the text, and an emoji switches the
  // picture off.
  text.setText(isSprite ? "" : image);
  picture->setActive(isSprite);
  if (isSprite) picture->get<Sprite>()->setSprite(image);
}

void VipPrivilegeItem::UpdateUI(const VipBonusData& row) {
  const VipData& vip = GameData::Instance().playerData.vipData;
  const int card = VipBonusData::CardOf(vip.level);
  SetIcon(*icon, row.m_Id);
  name->setText(row.m_Name);
  own->setX(bets[size_t(card - 1)]->node().position().x);
  for (int i = 0; i < int(bets.size()); ++i) {
    Label& bet = *bets[size_t(i)];
    const bool isOwn = i + 1 == card, isTop = i + 1 == VipBonusData::kTopCard;
    // Only the player's own column includes the points; the other columns show what the card alone
    // gives.
    const float factor = isOwn ? VipBonusData::GetPlayerBonusRatio(row.m_Id, vip.level, vip.exp)
                               : VipBonusData::GetVipBonusRatio(row.m_Id, i + 1);
    // The factor of the highest card grows with the player's points: "x2+". The player's own factor already
    // includes the points.
    const bool hasPlus = isTop && !isOwn && row.OverFlow > 0;
    // A dash stands for a factor of 1, which brings no bonus.
    bet.setText(factor > 1 ? VipBonusData::FactorText(factor) + (hasPlus ? "+" : "") : "–");
    bet.color = isOwn ? Color{1, 0.914f, 0.478f, 1} : Color{0.788f, 0.835f, 1, factor > 1 ? 1 : 0.45f};
    bet.fontSize = isOwn ? 20 : 17;
    bet.weight = isOwn ? Weight::ExtraBold : Weight::Bold;
  }
}

void VipPrivilegeView::Init() {
  // The callback captures nothing: it looks up the row by its index and `UpdateUI` reads the
  // player's record.
  rows->Show(VipBonusData::Datas().size(), "Brenn/_Vip/VipPrivilegeItem", [](Node& row, int i) {
    row.find("back")->get<Sprite>()->setAlpha(i % 2 ? 0.2f : 0.42f);
    if (const auto* data = VipBonusData::Datas().At(i)) row.get<VipPrivilegeItem>()->UpdateUI(*data);
  });
  Refresh();
}

void VipPrivilegeView::Refresh() {
  rows->Refresh(VipBonusData::Datas().size());
  const int card = VipBonusData::CardOf(GameData::Instance().playerData.vipData.level);
  // The other cards are set back to 1, because the player may have had another card at the last
  // refresh.
  for (int i = 0; i < int(cards.size()); ++i) cards[size_t(i)]->setScale(i + 1 == card ? 1.2f : 1);
  const float x = cards[size_t(card - 1)]->position().x;
  own->setX(x);
  constexpr float kRightEdge = 38;  // of the card's image, from its middle
  glint->setX(x + kRightEdge);
}
