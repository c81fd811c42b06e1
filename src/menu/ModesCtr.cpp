/*
 * Lets the player choose a room from a strip of cards, or a kind of offline match. A screen's
 * `Init` has the strip create the cards, and its `Fill` selects the card to start with. Each card
 * knows its strip and asks it for position, distance and opacity. A tap on a card at the side only
 * brings it to the middle; a tap on the middle card stores the room's mode in `poolData` and hands
 * over to `MenuPanelCtr`.
 */
#include "menu/ModesCtr.h"

#include <algorithm>

#include "core/util/MathUtil.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "menu/MenuPanelCtr.h"
#include "menu/tutorial/TutorialGroupCtr.h"
#include "net/DealMgr.h"
#include "ui/GameMgr.h"
#include "ui/SpriteName.h"
#include "ui/effects/PointingHand.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

const char* RuleText(const VsModeData& mode) {
  // This test comes first, so a 9-ball room without the call-pocket rule is also "Standard".
  if (!mode.IsCallPocket()) return "Standard";
  return mode.IsNineBall() ? "Call pocket on 9-ball" : "Call pocket on 8-ball";
}

// For example, 9 players give 1 bar, 10 give 2, 250 give 4, and 300 or more give 5.
int BusyBarCount(int64_t players) {
  return players < 10 ? 1 : players < 100 ? 2 : players < 200 ? 3 : players < 300 ? 4 : 5;
}

// ---- the strip

void VsGroupDragCtr::CreateCards(int count, int firstId, int type) {
  for (int i = 0; i < count; ++i) {
    Node* created = instantiate("UI/VsModeCard", containerTf.get());
    auto* card = created ? created->get<VsModeCardBtn>() : nullptr;
    // Stops at the first failure; the cards created before it stay in the strip.
    if (!card) return;
    created->setName("Room" + std::to_string(firstId + i));
    card->id = firstId + i;
    card->type = type;
    card->vsGroupDragCtr = this;
  }
}

// ---- a room

bool VsModeCardBtn::IsSelectedSelf() const {
  // Compares positions in the strip, not room ids, so the card's id is converted first.
  return vsGroupDragCtr->M_CurSelectedId() == vsGroupDragCtr->PositionOf(id);
}

void VsModeCardBtn::Update(float) {
  // The card in the middle is the largest.
  const float size = std::clamp(1.1f - vsGroupDragCtr->DistanceOf(*this) / 800, 0.2f, 2.0f);
  // At distance 0 the size is 1.1, at 400 it is 0.6, and from 720 on it stays at 0.2. A full lift
  // adds 6%, so the middle card grows to 1.166.
  node().setScale(size * (1 + 0.06f * lift_));
  node().get<Widget>()->setAlpha(vsGroupDragCtr->AlphaOf(*this));
}

void VsModeCardBtn::OnPress(bool down) {
  SetItemVisible(light_UISprite, down && IsSelectedSelf());
  vsGroupDragCtr->OnPress(down);
}

bool VsModeCardBtn::OnDrag(Vec2 delta) {
  // In the tutorial, the strip doesn't even receive the drag, so it can't be pulled away.
  const bool moves = !GameMgr::Instance().IsTutorialing() && vsGroupDragCtr->OnDrag(delta);
  SetItemVisible(light_UISprite, !moves && touch().isClickSoFar() && IsSelectedSelf());
  return moves;
}

bool VsModeCardBtn::MoveToMiddle() {
  if (IsSelectedSelf()) return false;
  // Returns true although nothing moves, so that the callers don't treat the tap as one on the
  // middle card.
  if (vsGroupDragCtr->AlphaOf(*this) <= 0) return true;  // on a wide screen, invisible cards can be touched
  vsGroupDragCtr->Loc(vsGroupDragCtr->PositionOf(id), /*isAnimation=*/true, VsGroupDragCtr::kSpringStrength);
  // From now on, a click on this card starts a search. The second half of a double tap must not do that.
  touch().ignoreOutdatedClicks(node());
  return true;
}

void VsModeCardBtn::OnClick() {
  Button::PlayClick();
  if (MoveToMiddle()) return;
  GameData::Instance().poolData.SetVsModeData(VsModeData::GetVsModeDataById(id));
  MenuPanelCtr::Instance().OnPlayMode(type);
  TutorialGroupCtr::Instance()->EndModeTutorail();
}

void VsModeCardBtn::SetHighlighted(bool on) {
  constexpr int kAboveVeil = 10;
  if (on) node().getOrAdd<Panel>().above = kAboveVeil;
  PointingHand::SetVisible(*node().find("card/play"), on);
  // Starts from the current `lift_`, so reversing it halfway causes no jump. The panel is removed
  // only at the end, which keeps the card above the veil while it shrinks.
  tween(*this, lift_, on ? 1.0f : 0.0f, 0.4f, [this](float now) { lift_ = now; }).then([this, on] {
    if (auto* panel = node().get<Panel>(); panel && !on) panel->destroy();
  });
}

void VsModeCardBtn::OnShowInfo() {
  if (GameMgr::Instance().IsTutorialing()) return;
  if (MoveToMiddle()) return;
  const VsModeData* mode = VsModeData::GetVsModeDataById(id);
  if (mode) DlgPanelCtr::Open<TipDlgCtr>(mode->ColorDsp);
}

void VsModeCardBtn::_Reset() {
  SetItemVisible(light_UISprite, false);
  const VsModeData* mode = VsModeData::GetVsModeDataById(id);
  if (!mode) return;
  name_UILabel->setText(mode->m_Name);
  constexpr const char* kCards[] = {"kit:card_blue", "kit:card_plum", "kit:card_green"};
  // `type` is the index here, so the colors must stay in the order of `RoomKind`.
  card_UISprite->setSprite(kCards[size_t(type)]);
  rule_UILabel->setText(RuleText(*mode));
  // For example, id 103 gives index 3.
  const size_t index = size_t(id % 100);  // the ids start at 0, 100 and 200: see VsMode.table
  if (type == k8BallRooms) logo_UISprite->setSprite(SpriteName::logo_Names_8Ball_1v1[index]);
  if (type == kTournamentRooms) logo_UISprite->setSprite(SpriteName::logo_Names_8Ball_Tour[index]);
  if (type == k9BallRooms) logo_UISprite->setSprite(SpriteName::logo_Names_9Ball + std::to_string(index));
  entryFee_UILabel->setText(mode->IsAllIn() ? "At least 1,000 coins"
                                            : "Entry Fee " + StrUtil::GetNumWithComma(mode->m_EntryFee));
  prize_UILabel->setText(MathUtil::GetNumByUnit(mode->m_Reward));
  SetItemVisible(fixedPrize, !mode->IsAllIn());
  SetItemVisible(allIn, mode->IsAllIn());
  // A room without a reported state counts as empty and shows one bar.
  const RoomMgrState* room = GameData::Instance().netData.roomMgrData.GetRoomMgrState2(id);
  const int busyBars = BusyBarCount(room ? room->playerNum : 0);
  for (size_t i = 0; i < state_UISprites.size(); ++i)
    state_UISprites[i]->setSprite(int(i) < busyBars ? "kit:busy_on" : "kit:busy_off");
  SetItemVisible(noGuidelines_UISprite, !mode->HasGuideLine());
  SetItemVisible(view3d_UISprite, mode->IsOnlyIn3dView());
  // If there is only one of these two signs, it is in the upper position.
  constexpr float kSignPitch = 40;
  // The hidden sign still supplies the reference position. Computing from it, not from the 3D
  // sign's own position, keeps repeated resets from moving that sign further down.
  const float upper = noGuidelines_UISprite->position().y;
  view3d_UISprite->setY(mode->HasGuideLine() ? upper : upper - kSignPitch);
}

// ---- the screens

void ModesCtr::Fill() {
  constexpr int kCheapestRoom = 1;  // position of the card; at position 0 is the all-in room
  // `Show` expects a position in the strip, not a room id.
  vsGroupDragCtr->Show(GameMgr::Instance().IsTutorialing() ? kCheapestRoom
                                                           : DealMgr::Instance().GetCanPlayModeMaxId(mode));
}

void OfflineModesCtr::Fill() {
  for (auto& game : games) game->setText(GameData::Instance().poolData.Is9BallMode() ? "9-ball" : "8-ball");
}
void OfflineModesCtr::OnWithPlayer() { MenuPanelCtr::Instance().PlayOffline(/*withAI=*/false); }
void OfflineModesCtr::OnWithAI() { MenuPanelCtr::Instance().PlayOffline(/*withAI=*/true); }
