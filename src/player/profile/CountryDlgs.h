#pragma once
#include "core/time/DelayEventManager.h"
#include "engine/ui/Controls.h"
#include "proto/player.fwd.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

struct CountryData;

/// Where does one belong? All countries, to choose one from.
class ChangeCountryDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, list, ok, error)
  Ref<RowList> list;
  Ref<Button> ok;
  Ref<Node> error;  ///< nothing has been chosen

  /// As they stand in the list: "Other" comes last.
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

/// The old flag and the new one side by side: this can be done once.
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
  /// Holds whenever it comes; closes what is still open of this change, and nothing else.
  void OnResponse(const CCComUpdateResponse& response, int country);
  /// The answer may have been lost with the line: then the next login tells.
  void Refresh() override;

 private:
  void OnOk();
  void ShowError(const char* line, const char* text);
  void Leave();
  void StopWaiting();
  int newCountry_ = 0;
  bool isRequesting = false;
  Tween overTime_;
};
