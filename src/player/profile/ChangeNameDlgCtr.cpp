/*
 * Lets the player edit a name, starting from the present one or from a filtered suggestion. The
 * button and the input field's submit both lead to `OnDone`, which trims and checks the text. A
 * refused name keeps the dialog open with an error until the text changes; an accepted one goes to
 * `ChangeNameModule`.
 */
#include "player/profile/ChangeNameDlgCtr.h"

#include "core/util/DirtyWordsUtil.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "engine/base/Utf8.h"
#include "player/account/ChangeNameModule.h"

// The limit counts characters of the result, each of which is one byte. For example, "Zoë_7"
// becomes "Zo##7".
std::string ChangeNameDlgCtr::FilterUnavailableChar(std::string_view name) {
  std::string filtered;
  for (const char c : name) {
    if (isInsideCharacter(c)) continue;  // so a character of several bytes becomes a single "#"
    const bool plain = c == ' ' || (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    if (filtered.size() < kMaxLength) filtered += plain ? c : '#';
  }
  return filtered;
}

void ChangeNameDlgCtr::Create() {
  DlgPanel::Create();
  done->onClick.connect(*this, [this] { OnDone(); });
  cancel->onClick.connect(*this, [this] { OnClose(); });
  uiInput->onSubmit.connect(*this, [this](const std::string&) { OnDone(); });
  uiInput->onChange.connect(*this, [this](const std::string&) { error->setText(""); });
}

void ChangeNameDlgCtr::ShowIn(float duration, const std::string& defaultName) {
  // Must be stored before the dialog opens, because `Init` reads it.
  defaultName_ = defaultName;
  ShowIn(duration);
}

void ChangeNameDlgCtr::Init() {
  uiInput->setText(defaultName_.empty() ? GameData::Instance().playerData.name
                                        : FilterUnavailableChar(defaultName_));
  error->setText("");
  uiInput->focus();
}

void ChangeNameDlgCtr::OnDone() {
  constexpr const char* kBlank = " \t\n";
  std::string name = uiInput->text();
  // If the name is all blanks, the search returns `npos`, and `npos` + 1 is 0, so everything is
  // erased. The next line then has nothing to remove, and the name counts as invalid.
  name.erase(name.find_last_not_of(kBlank) + 1);
  name.erase(0, name.find_first_not_of(kBlank));
  const char* fault = name.empty()                    ? "Invalid name"
                      : DirtyWordsUtil::IsDirty(name) ? "This name contains invalid characters"
                                                      : nullptr;
  if (fault) {
    error->setText(fault);
    return uiInput->focus();
  }
  uiInput->blur();
  ChangeNameModule::Rename(name);
  OnClose();
}
