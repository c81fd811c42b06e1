#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

/// A new name. It counts at once and costs nothing.
class ChangeNameDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, uiInput, done, cancel, error)
  Ref<Input> uiInput;
  Ref<Button> done, cancel;
  Ref<Label> error;

  static constexpr size_t kLongest = 14;  ///< characters
  /// What a name from elsewhere becomes: other characters than letters, digits and blanks turn into "#".
  static std::string FilterUnavailableChar(std::string_view name);

  using DlgPanel::ShowIn;
  /// Suggests a name; without one the present name stands there.
  void ShowIn(float duration, const std::string& defaultName);
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnDone();
  std::string defaultName_;
};
