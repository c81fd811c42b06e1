/*
 * Changes the player's country in two steps: one dialog offers the sorted list, the other confirms
 * the choice and asks the server. The player's record changes only when the server grants the
 * request. Until then `isRequesting` blocks a second request; an answer, the timeout or a lost
 * connection ends the wait. An answer that comes after the timeout is still applied.
 */
#include "player/profile/CountryDlgs.h"

#include <algorithm>

#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/CountryData.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "net/NetMgr.h"
#include "player/profile/PlayerInfGroupCtr.h"
#include "proto/player.h"
#include "ui/host/UIMgr2D.h"

namespace {
PlayerData& Self() { return GameData::Instance().playerData; }
template <class T>
T* VisibleDialog() {
  // Uses only a dialog that is already loaded, so asking never opens one. Callers must expect
  // null.
  T* dialog = DlgPanelCtr::Instance()->getIfLoaded<T>();
  return dialog && dialog->M_IsVisible() ? dialog : nullptr;
}
}  // namespace

// ---- the list

std::vector<const CountryData*> ChangeCountryDlgCtr::Sorted() {
  std::vector<const CountryData*> all;
  for (const CountryData& country : CountryData::Datas()) all.push_back(&country);
  const auto key = [](const CountryData* country) {
    const std::string& name = country->m_CountryENName;
    // False sorts before true, so "Other" comes last, whatever its letter: "Albania", "Zambia",
    // "Other". The rest are in order of their English names.
    return std::pair(name == "Other" || name == "other", std::string_view(name));
  };
  std::ranges::stable_sort(all, {}, key);
  return all;
}

void ChangeCountryDlgCtr::Create() {
  DlgPanel::Create();
  ok->onClick.connect(*this, [this] { OnOk(); });
  list->onButton = [this](int index, std::string_view) { OnSelectItem(index); };
}

void ChangeCountryDlgCtr::Init() {
  error->setActive(false);
  // Must be filled before the list is shown, because the rows and `OnSelectItem` use their index
  // to look up the country here.
  countries_ = Sorted();
  list->Show(int(countries_.size()), "Brenn/UI/CountryItem", [this](Node& row, int index) {
    const CountryData& country = *countries_[size_t(index)];
    const bool chosen = selected_ && selected_->m_Id == country.m_Id;
    row.get<Sprite>()->setSprite(chosen ? "kit:row_own" : "kit:row");
    row.find("flag")->get<Sprite>()->setSprite("flags:" + country.m_IconName);
    row.find("name")->get<Label>()->setText(country.m_CountryENName);
    row.find("chosen")->setActive(chosen);
  });
}

void ChangeCountryDlgCtr::OnSelectItem(int index) {
  selected_ = countries_[size_t(index)];
  error->setActive(false);
  // Fills the rows again, so that the mark moves from the previous country to this one.
  list->Refresh();
}

void ChangeCountryDlgCtr::OnOk() {
  const CountryData* current = CountryData::GetDataById(Self().region);
  // The player's present country can't be chosen.
  if (!selected_ || selected_ == current) return error->setActive(true);
  if (current) DlgPanelCtr::Open<ConfirmCountryDlgCtr>(*current, *selected_, 0.4f);
}

// ---- the confirmation

void ConfirmCountryDlgCtr::Create() {
  DlgPanel::Create();
  ok->onClick.connect(*this, [this] { OnOk(); });
  // Connected once in `Create` rather than per request, so an answer is also handled when the
  // dialog has stopped waiting or has closed.
  NetMgr::Instance().messages.On<CCComUpdateResponse, CCComUpdateRequest>(
      *this, [this](auto& answer, auto* request) {
        if (answer.type() != Var::COM_REQUEST_TYPE_UPDATE_REGION) return;
        // Only the request contains the new country for certain. But `request` is null if the answer is late,
        // and it may be a request of another type, such as for an avatar frame.
        const bool isMatchingRequest = request && request->type() == answer.type();
        // While the dialog waits, the answer belongs to its request for `newCountry_`. Later, `newCountry_`
        // may be another country, so the answer's value counts.
        const int assumedCountry = isRequesting ? newCountry_ : answer.value();
        OnResponse(answer, isMatchingRequest ? request->value() : assumedCountry);
      });
  // `OperationResponseDlgCtr` tells the player about the lost connection.
  NetMgr::Instance().onDisConnect.AddListener(*this, [this] { StopWaiting(); });
}

// The timer must stop together with the flag. Otherwise it would report a missing answer after the
// wait has already ended.
void ConfirmCountryDlgCtr::StopWaiting() {
  isRequesting = false;
  answerTimeout_.kill();
}

void ConfirmCountryDlgCtr::ForceHide() {
  StopWaiting();
  DlgPanel::ForceHide();
}

void ConfirmCountryDlgCtr::ShowIn(const CountryData& from, const CountryData& to, float duration) {
  oldFlag->setSprite("flags:" + from.m_IconName);
  newFlag->setSprite("flags:" + to.m_IconName);
  oldName->setText(from.m_CountryENName);
  newName->setText(to.m_CountryENName);
  // `OnOk` sends this id, and `Refresh` compares the player's country with it.
  newCountry_ = to.m_Id;
  isRequesting = false;
  ShowIn(duration);
}

void ConfirmCountryDlgCtr::OnOk() {
  constexpr float kAnswerTimeout = 8;  // seconds
  // Sets the flag and returns its previous value in one step, so a second tap during the wait
  // sends nothing.
  if (std::exchange(isRequesting, true)) return;
  NetMgr::Instance().ComUpdateRequest(Var::COM_REQUEST_TYPE_UPDATE_REGION, newCountry_);
  if (auto* waiting = DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f))
    waiting->WaitingResponse();
  // Only the waiting ends here; the request isn't taken back. If the server grants it after 10
  // seconds, `OnResponse` still changes the country, but a refusal that late shows no error.
  answerTimeout_ = after(*this, kAnswerTimeout, [this] {
    isRequesting = false;
    ShowError(Dsp::NO_ANSWER, Dsp::NO_ANSWER_TEXT);
  });
}

void ConfirmCountryDlgCtr::ShowError(const char* title, const char* text) {
  // Reuses the dialog that shows the waiting, if it is still visible, so that the error replaces
  // it instead of opening another.
  auto* dialog = VisibleDialog<OperationResponseDlgCtr>();
  if (!dialog) dialog = DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f);
  if (dialog) dialog->OnResponse_ChangeCountryError(title, text);
}

void ConfirmCountryDlgCtr::OnResponse(const CCComUpdateResponse& response, int country) {
  // The old value is needed below: it tells whether the player is still waiting for this answer.
  const bool wasWaiting = std::exchange(isRequesting, false);
  answerTimeout_.kill();
  if (!Var::IsGranted(response.result())) {
    if (wasWaiting) ShowError("Operation Failed", "You've already changed country.");
    return;
  }
  Self().other_data.countryChanged = true;
  // The record must be up to date before the dialogs close and the UI is updated.
  Self().region = country;
  // Without a wait, a visible response dialog may belong to another operation, so it stays open.
  if (auto* dialog = wasWaiting ? VisibleDialog<OperationResponseDlgCtr>() : nullptr) dialog->OnClose();
  CloseDialogs();
  UIMgr2D::Instance().UpdateUI_Out();
}

void ConfirmCountryDlgCtr::Refresh() {
  // Closes the dialogs when the record already contains the requested country. The check of
  // `IsHiding` keeps a refresh during the closing animation from closing them again.
  if (!IsHiding() && Self().other_data.countryChanged && Self().region == newCountry_) CloseDialogs();
}

void ConfirmCountryDlgCtr::CloseDialogs() {
  // Each dialog is checked on its own, because the player may have closed some of them before a
  // late answer arrives.
  if (M_IsVisible()) OnClose();
  if (auto* list = VisibleDialog<ChangeCountryDlgCtr>()) list->OnClose();
  if (auto* profile = VisibleDialog<PlayerInfGroupCtr>()) profile->ShowChangeCountrySuccess();
}
