/*
 * Runs the dialogs that lead out of the game: rating, sharing match highlights, and support
 * reports. Rating stores its work in `callBack_HideOver` and closes, while a share item calls
 * Facebook directly. A report goes through `OnSend`, which checks the input, sends the request and
 * starts a dots animation and a timeout. `OnResponse` then compares the answer with `sentReport_`
 * to decide whether it ends the current wait.
 */
#include "dialogs/notices/OutsideDlgs.h"

#include <fmt/format.h>
#include <sys/utsname.h>

#include <algorithm>

#include "analytics/Flurry.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "data/tables/play/ShareData.h"
#include "engine/base/Random.h"
#include "engine/base/Utf8.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/account.h"

namespace {
/// Returns the line that is added to each report: version, system, device.
std::string DeviceText() {
  utsname system{};
  uname(&system);
  return fmt::format("{}, {} {}, {}", Platform::GetClientVersion(), system.sysname, system.release,
                     system.machine);
}
}  // namespace

// ---- rating

void RateDlgCtr::Init() {
  // The stars start at 0.5 s, 0.62 s, 0.74 s and so on. Each takes 0.3 s to grow, so neighbours
  // overlap.
  float delay = 0.5f;
  for (auto& star : stars) {
    star->setScale(0);
    Sequence animation = sequence(*this);
    animation.wait(delay);
    animation.append(tween(*this, uniformScale(*star), 1.0f, 0.3f).ease(Ease::BackOut));
    delay += 0.12f;
  }
}

void RateDlgCtr::OnRate() {
  // Must be set before `OnClose`, so that the closing dialog finds it.
  callBack_HideOver = [] {
    Platform::Rating();
    GameData::Instance().settingData.isRated = true;
  };
  OnClose();
}

// ---- sharing

void ShareDlgItem::UpdateUI(int shareContentId) {
  shareId_ = shareContentId;
  const ShareData* row = ShareData::GetDataById(shareId_);
  // An id without a row, such as -1, hides the item, and `OnShare` does nothing for it.
  SetItemVisible(&node(), row != nullptr);
  if (!row) return;
  text->setText(row->GetDsp(GameData::Instance().poolData));
  share->setClickable(true);
}

void ShareDlgItem::OnShare() {
  const ShareData* row = ShareData::GetDataById(shareId_);
  if (!row) return;
  Platform::FacebookShare(shareId_, row->m_Title, row->GetDsp(GameData::Instance().poolData),
                          randomNumbers().range(0, 1) < 0.5f ? row->m_AddDsp1 : row->m_AddDsp2);
  // One share per display: the button stays disabled until `UpdateUI` enables it again.
  share->setClickable(false);
  Flurry::FlurryLogEvent(Flurry::FACEBOOK_SHARE, shareId_);
}

void ShareDlgCtr::ShowIn(float duration, std::pair<int, int> sharedIds) {
  DlgPanel::ShowIn(duration);
  // Two highlights sit at 44 and -44. With {0, -1}, the second item is hidden and the first is
  // centred at 0.
  const bool both = sharedIds.first >= 0 && sharedIds.second >= 0;
  items[0]->UpdateUI(sharedIds.first);
  items[1]->UpdateUI(sharedIds.second);
  items[0]->node().setY(both ? 44 : 0);
  items[1]->node().setY(both ? -44 : 0);
}

// ---- support

void SupportDlgCtr::Init() {
  isSending_ = false;
  // With no sent report, a late answer to an earlier one can't end a new wait. `acceptedReport_`
  // is kept, so that `OnSend` still recognises a repeated report.
  sentReport_.clear();
  dotsAnimation_.kill();
  timeout_.kill();
  for (auto* input : {&emailInput, &titleInput, &contentInput}) (*input)->setText("");
  errorLabel->setText("");
  device->setText(DeviceText());
  ShowInfo(false);
}

void SupportDlgCtr::ShowInfo(bool isVisible) {
  SetItemVisible(infoContent, isVisible);
  SetItemVisible(mainContent, !isVisible);
  SetItemVisible(closeBtn, !isVisible);
}

bool SupportDlgCtr::IOnBackHide() {
  if (!infoContent->activeSelf()) return DlgPanel::IOnBackHide();
  ShowInfo(false);
  return false;
}

void SupportDlgCtr::ShowMessage(const std::string& text, bool isError) {
  errorLabel->color = isError ? Color{1, 0.54f, 0.43f, 1} : Color{1, 1, 1, 1};
  errorLabel->setText(text);
}

bool SupportDlgCtr::CheckEmailValid(std::string_view address) {
  const size_t at = address.find('@');
  if (at == address.npos || at == 0 || address.find('@', at + 1) != address.npos) return false;
  const std::string_view domain = address.substr(at + 1);
  // Letters of all alphabets are allowed. In UTF-8, each byte of a non-ASCII letter is 0x80 or above.
  const auto isLetter = [](char c) { return std::isalpha(uint8_t(c)) || uint8_t(c) >= 0x80; };
  const auto isAllowed = [&](char c) {
    return isLetter(c) || std::isdigit(uint8_t(c)) ||
           std::string_view("@._-+").find(c) != std::string_view::npos;
  };
  if (!isLetter(address[0]) || domain.size() < 3 || domain.find('.') == domain.npos) return false;
  if (!std::all_of(address.begin(), address.end(), isAllowed) || address.ends_with('.')) return false;
  for (const char* forbidden : {"..", ".@", "@.", "._."})
    if (address.find(forbidden) != address.npos) return false;
  return true;
}

void SupportDlgCtr::OnSend() {
  if (isSending_) return;
  // Text of blanks alone becomes empty: the first `erase` gets npos as its count and removes
  // everything, and npos + 1 wraps to 0 in the second.
  const auto trim = [](Input& input) {
    constexpr const char* kBlanks = " \t\r\n";
    std::string text = input.text();
    text.erase(0, text.find_first_not_of(kBlanks));
    text.erase(text.find_last_not_of(kBlanks) + 1);
    input.setText(text);
    return text;
  };
  const std::string email = trim(*emailInput), title = trim(*titleInput), content = trim(*contentInput);
  if (!CheckEmailValid(email)) return ShowMessage("Invalid email.", /*isError=*/true);
  if (content.empty()) return ShowMessage("Content cannot be empty.", /*isError=*/true);
  // Very short reports and repeated reports are not sent, but the player is thanked for them, too.
  constexpr int kMaxIgnoredLength = 15;
  const std::string report = content + "\n\n" + DeviceText();
  // The length is that of the content without the device line, which would lift short texts over
  // the limit. 15 characters are ignored, 16 are sent.
  if (countCharacters(content) <= kMaxIgnoredLength || report == acceptedReport_) return ShowThanks();

  isSending_ = true;
  sentReport_ = report;
  NetMgr::Instance().SupportReqeust(email, title, report);
  dots_ = 0;
  ShowMessage("Reporting.", /*isError=*/false);
  dotsAnimation_ = after(*this, 0.5f, [this] { AnimateDots(); });
  // `sentReport_` stays after the timeout, so a late answer can still replace the error with
  // thanks.
  timeout_ = after(*this, 15, [this] {
    isSending_ = false;
    dotsAnimation_.kill();
    ShowMessage("Report failed, try again.", /*isError=*/true);
  });
}

void SupportDlgCtr::AnimateDots() {
  dots_ = dots_ < 2 ? dots_ + 1 : 0;
  ShowMessage("Reporting." + std::string(size_t(dots_), '.'), /*isError=*/false);
  // Schedules itself again until `dotsAnimation_` is killed, so each path that ends the wait must
  // kill it.
  dotsAnimation_ = after(*this, 0.5f, [this] { AnimateDots(); });
}

void SupportDlgCtr::ShowThanks() {
  Platform::ToastShort("Thank you for your report.");
  ShowMessage("Thank you for your report.", /*isError=*/false);
  ShowInfo(false);
  if (IsOpen()) OnClose();  // the player may have closed the dialog already
}

void SupportDlgCtr::OnResponse(int result, const CCSupportRequest* request) {
  const std::string report = request ? request->content() : sentReport_;
  // Remembered before the check below, so an accepted report counts as a repeat even if the player
  // has moved on.
  if (result == Var::RESULT_OK) acceptedReport_ = report;
  // The player may have opened the dialog again since, for another report.
  if (sentReport_.empty() || report != sentReport_) return;
  dotsAnimation_.kill();
  timeout_.kill();
  isSending_ = false;
  result == Var::RESULT_OK ? ShowThanks() : ShowMessage("Report failed, try again.", /*isError=*/true);
}
