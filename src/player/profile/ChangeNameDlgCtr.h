#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

/// Lets the player enter a new name. It applies at once and costs nothing.
class ChangeNameDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, uiInput, done, cancel, error)
  Ref<Input> uiInput;
  Ref<Button> done, cancel;
  Ref<Label> error;

  static constexpr size_t kMaxLength = 14;  ///< characters
  /// Returns a name from outside the game in allowed form: at most `kMaxLength` characters, and "#" for
  /// everything but English letters, digits and spaces.
  static std::string FilterUnavailableChar(std::string_view name);

  using DlgPanel::ShowIn;
  /// Opens with `defaultName` in the input field, or with the present name if `defaultName` is empty.
  void ShowIn(float duration, const std::string& defaultName);
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnDone();
  std::string defaultName_;
};
