#include "menu/VSMatchGroupCtr.h"

#include <utility>

#include "core/util/StrUtil.h"
#include "data/PData.h"
#include "data/tables/play/VsModeData.h"
#include "menu/MenuSceneCtr.h"
#include "menu/ModesCtr.h"
#include "net/NetMgr.h"
#include "ui/FoundMatch.h"
#include "ui/SpriteName.h"

namespace {
constexpr float kFade = 0.6f;   // seconds
constexpr float kAskAfter = 3;  // seconds; a player who has chosen the wrong room can still go back
}  // namespace

void VSMatchGroupCtr::Create() {
  // When the connection is lost, the server ends the search, so start it again. But if the server had found
  // an opponent, that match continues.
  NetMgr::Instance().onLoginRefresh.AddListener(*this, [this] {
    if (searching_ && wait_ < 0 && !GameData::Instance().netData.playGameStateData.isvalid) wait_ = 0;
  });
}

void VSMatchGroupCtr::ShowIn(float duration) {
  DoTweenAnimationPanel::ShowIn(duration);
  FoundMatch::ShownBy(*this);
  Fill();
  reveal->Search(PData().selfData);
  searching_ = true;
  wait_ = kAskAfter;
}

void VSMatchGroupCtr::Fill() {
  const VsModeData& mode = *PData().vsModeData;
  SpriteName::UpdateVsModeSpriteName(mode.m_Id, logo);
  room->setText(mode.m_Name);
  // These rooms have no view from above.
  rule->setText(std::string(RuleOf(mode)) + (mode.IsOnlyIn3dView() ? ", in 3D only" : ""));
  SetItemVisible(fixedPrize, !mode.IsAllIn());
  SetItemVisible(allIn, mode.IsAllIn());
  prizeAmount->setText(StrUtil::GetNumWithComma(mode.m_Reward));
}

void VSMatchGroupCtr::Update(float dt) {
  if (!searching_) return;
  if (wait_ >= 0 && (wait_ -= dt) < 0) Ask();
  const NetData& net = GameData::Instance().netData;
  // The server has found no opponent and has stopped searching. Request again, as long as the player can pay.
  if (wait_ < 0 && net.matchState == MatchState::FAILED) {
    if (!PData().IsVsCoinEnough()) return OnCancle();
    wait_ = kAskAfter;
  }
  if (!net.MatchSuccess()) return;
  searching_ = false;
  // This match may come from an earlier search, which the player gave up too late. It has been paid for, so
  // it begins. A tournament has its own screen.
  if (PData().isTour) {
    FoundMatch::NoLongerShownBy(*this);
    return FoundMatch::Found();
  }
  Fill();
  SetItemVisible(cancelBtn, false);
  SetItemVisible(prize, false);
  reveal->Found(Opponent(), PData().GetEntryFee(), [this] {
    Delegate_OnHideOver = [] { FoundMatch::Start(); };
    HideOut(kFade);
  });
}

void VSMatchGroupCtr::Ask() { NetMgr::Instance().Match(); }
void VSMatchGroupCtr::Quit() { NetMgr::Instance().MatchQuit(); }
PlayerData VSMatchGroupCtr::Opponent() const { return PData().GetOppoData(); }

void VSMatchGroupCtr::OnCancle() { MenuSceneCtr::Instance().OnBack(); }

bool VSMatchGroupCtr::IOnBackHide() {
  if (!std::exchange(searching_, false)) return false;
  FoundMatch::NoLongerShownBy(*this);
  Quit();
  HideOut(kFade);
  return true;
}

void VSMatchGroupCtr::ForceHide() {
  searching_ = false;
  FoundMatch::NoLongerShownBy(*this);
  DoTweenAnimationPanel::ForceHide();
}
