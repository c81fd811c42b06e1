/*
 * Keeps the player's credit as the server last sent it, and sends the player's likes and reports.
 * The credit is requested after each login and then replaced by whatever the server's messages
 * contain; nothing here computes it. When an opponent's like brings a reward, the gain in credit
 * and the reward go on to the `CreditView` in the scenes, if there is one.
 */
#include "player/profile/CreditModule.h"

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "core/values/Var.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "player/profile/CreditView.h"
#include "proto/account.h"

CreditModule::CreditModule() {
  MESSAGE_HANDLERS(GetCreditResponse, EvaluatedByOthers, GetWinResponse, Show, Hide)
}

void CreditModule::Create(const Args& args) {
  BusinessModule::Create(args);
  GlobalEvent::onLoginSuccess.AddListener(*this, [] { NetMgr::Instance().GetCreditRequest(); });
}

const char* CreditModule::LevelOf(int credit) {
  // Each number is the first credit of the next level: 20 is still "Bad", 21 and 70 are "Normal",
  // 71 is "Good" and 151 is "Excellent".
  return credit < 21 ? "Bad" : credit < 71 ? "Normal" : credit < 151 ? "Good" : "Excellent";
}
const char* CreditModule::GetCreditLevel() {
  const auto* module = ModuleManager::Instance().GetModule<CreditModule>();
  return LevelOf(module ? module->credit_ : 0);
}

void CreditModule::Like(const std::string& oppoId) {
  NetMgr::Instance().EvaluatePlayerRequest(oppoId, TYPE_LIKE, /*subType=*/-1, /*dsp=*/"");
}
void CreditModule::Report(const std::string& oppoId, int subType, const std::string& dsp) {
  NetMgr::Instance().EvaluatePlayerRequest(oppoId, TYPE_REPORT, subType, dsp);
}

void CreditModule::Show(const Arg&) {
  if (auto* bar = scenes().first<CreditView>()) bar->Show();
}
void CreditModule::Hide(std::string_view) {
  if (auto* bar = scenes().first<CreditView>()) bar->Hide();
}

// ---- messages from the server

void CreditModule::GetCreditResponse(const std::shared_ptr<const CCGetCreditResponse>& answer) {
  if (answer->result() == Var::RESULT_OK) credit_ = answer->credit();
}

void CreditModule::EvaluatedByOthers(const std::shared_ptr<const CCEvaluatePlayerResponse>& answer) {
  if (answer->result() != Var::RESULT_OK) return;
  // Taken before the new credit is stored, because the bar shows the difference: 70 before and 72
  // after give 2. An answer without a credit gives 0.
  const int before = credit_;
  if (answer->has_credit()) credit_ = answer->credit();  // may be missing, as in the result of a match
  Debuger::Log("CreditModule", "EvaluatedByOthers(), new credit: {}", credit_);
  const CCPraiseReward& reward = answer->prs_reward();
  if (answer->type() != TYPE_LIKE || reward.result() != Var::RESULT_OK) return;
  if (reward.items_size() != 1)
    return Debuger::Log("CreditModule", "EvaluatedByOthers(), rewardNum is not 1.");
  if (auto* bar = scenes().first<CreditView>()) bar->LikedByOppo(credit_ - before, reward.items(0).num());
}
