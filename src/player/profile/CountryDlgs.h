#pragma once
#include "core/time/DelayEventManager.h"
#include "engine/ui/Controls.h"
#include "proto/player.fwd.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

struct CountryData;

/// Lets the player choose a country from the list of all countries.
class ChangeCountryDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, list, ok, error)
  Ref<RowList> list;
  Ref<Button> ok;
  Ref<Node> error;  ///< shown after a tap on OK without a new country

  /// Returns all countries in the order of the list: by name, "Other" last.
  static std::vector<const CountryData*> Sorted();
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnSelectItem(int index);
  void OnOk();
  std::vector<const CountryData*> countries_;
  const CountryData* selected_ = nullptr;
};

/// Asks the player to confirm the new country, because it can be changed only once. Shows the old flag and
/// the new flag.
class ConfirmCountryDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, oldFlag, newFlag, oldName, newName, ok)
  Ref<Sprite> oldFlag, newFlag;
  Ref<Label> oldName, newName;
  Ref<Button> ok;

  using DlgPanel::ShowIn;
  void ShowIn(const CountryData& from, const CountryData& to, float duration);
  void Create() override;
  bool IOnBackHide() override { return !isRequesting && DlgPanel::IOnBackHide(); }
  void OnClose() override {
    if (!isRequesting) DlgPanel::OnClose();
  }
  void ForceHide() override;
  /// Takes over the server's answer, however late it arrives. Closes only the dialogs of this change that are
  /// still open.
  void OnResponse(const CCComUpdateResponse& response, int country);
  /// Closes the dialog if a login shows that the country has changed, in case the answer was lost with the
  /// connection.
  void Refresh() override;

 private:
  void OnOk();
  void ShowError(const char* title, const char* text);
  void CloseDialogs();
  void StopWaiting();
  int newCountry_ = 0;
  bool isRequesting = false;
  Tween answerTimeout_;
};
