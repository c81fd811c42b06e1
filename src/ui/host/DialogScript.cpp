#include "ui/host/DialogScript.h"

#include <algorithm>

#include "engine/play/Script.h"
#include "engine/play/Shown.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
using Result = Script::Result;

Result Open(Script::Call& call) {
  DlgPanelCtr* host = DlgPanelCtr::Instance();
  if (call.words.size() == 1 && host && host->OpenSample(call.words[0])) return Result::Done;
  call.error = "no such dialog: " + call.rest;
  return Result::Failed;
}

/// The button that only closes a dialog; else any that can be pressed.
Button* WayOut(const DoTweenAnimationPanel& dialog) {
  if (auto* window = dynamic_cast<const DlgPanel*>(&dialog); window && window->closeBtn)
    return window->closeBtn.get();
  Button* any = nullptr;
  for (Button* button : dialog.node().allBelow<Button>()) {
    if (!button->node().activeInTree()) continue;
    const std::string& name = button->node().name();
    if (name == "close" || name == "no" || name == "cancel") return button;
    any = button;
  }
  return any;
}

/// Opens every dialog above every other: the upper one must take touches, and so must the lower one again
/// once it has gone.
class Pairs {
 public:
  Result Step(Script::Call& call) {
    if (call.first) {
      names_ = DlgPanelCtr::Names();
      std::erase_if(names_, [&](auto name) {
        return std::find(call.words.begin(), call.words.end(), name) != call.words.end();
      });
      pair_ = 0;
      Next(call);
    }
    constexpr double kShown = 0.8;  // a dialog has come in
    if (call.since < at_ + kShown) return Result::Running;
    // The upper one first, then the lower one, seen again.
    for (const auto& dialog : {upper_, lower_}) {
      if (!dialog) continue;
      const Button* button = WayOut(*dialog);
      std::string why = "it has no button";
      if (!button || !canTouch(button->node(), &why)) {
        call.error = std::string(Upper()) + " above " + std::string(Lower()) + ": " + dialog->node().name() +
                     ": " + why;
        return Result::Failed;
      }
      dialog->ForceHide();
    }
    DlgPanelCtr::Instance()->HideForMenu();  // what the samples may have opened beside
    if (++pair_ == names_.size() * names_.size()) return Result::Done;
    Next(call);
    return Result::Running;
  }

 private:
  std::string_view Lower() const { return names_[pair_ / names_.size()]; }
  std::string_view Upper() const { return names_[pair_ % names_.size()]; }
  void Next(const Script::Call& call) {
    DlgPanelCtr& host = *DlgPanelCtr::Instance();
    lower_ = host.OpenSample(Lower());
    upper_ = Lower() == Upper() ? nullptr : host.OpenSample(Upper());
    at_ = call.since;
  }

  std::vector<std::string_view> names_;
  size_t pair_ = 0;
  Ref<DoTweenAnimationPanel> lower_, upper_;
  double at_ = 0;
};
}  // namespace

void addDialogCommands() {
  Script::add("open", Open);
  Script::add("pairs", [pairs = Pairs()](Script::Call& call) mutable { return pairs.Step(call); });
}
