#include "ui/host/DialogScript.h"

#include <algorithm>

#include "engine/base/Names.h"
#include "engine/play/Script.h"
#include "engine/play/Shown.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
using Result = Script::Result;

Result Open(Script::Call& call) {
  DlgPanelCtr* host = DlgPanelCtr::Instance();
  if (call.arguments.size() == 1 && host && host->OpenSample(call.arguments[0])) return Result::Done;
  call.error = "no such dialog: " + call.argumentText + "; nearest: ";
  call.error += nearestName(call.argumentText, DlgPanelCtr::Names());
  return Result::Failed;
}

/// Returns the button that closes a dialog, or any other active button if there is none.
Button* FindCloseButton(const DoTweenAnimationPanel& dialog) {
  const auto* window = dynamic_cast<const DlgPanel*>(&dialog);
  if (window && window->closeBtn && window->closeBtn->node().activeInTree()) return window->closeBtn.get();
  Button* anyButton = nullptr;
  for (Button* button : dialog.node().allBelow<Button>()) {
    if (!button->node().activeInTree()) continue;
    const std::string& name = button->node().name();
    if (name == "close" || name == "no" || name == "cancel" || name == "later") return button;
    anyButton = button;
  }
  return anyButton;
}

/// Opens every dialog above every other dialog, then presses the buttons that close the two. Dialogs that the
/// command names are hidden with `ForceHide` instead, because they have no button, or their button opens
/// something else.
class PairsCommand {
 public:
  Result Step(Script::Call& call) {
    if (call.isFirstStep) {
      names_ = DlgPanelCtr::Names();
      pairIndex_ = 0;
      OpenNextPair(call);
    }
    while (!open_.empty()) {
      if (call.elapsed < waitsUntil_) return Result::Running;
      const auto [name, dialog] = open_.back();
      if (dialog && dialog->M_IsVisible()) {
        if (std::find(call.arguments.begin(), call.arguments.end(), name) != call.arguments.end()) {
          if (SceneCtr* scene = GameMgr::SceneForDialogs()) scene->RemovePanel(dialog.get());
          dialog->ForceHide();
        } else {
          // Some dialogs need several presses, and some can't be closed before they have shown everything.
          const std::string fault = PressCloseButton(*dialog);
          if (++presses_ > kMaxPresses)
            return Fail(call, name, fault.empty() ? "its button does not close it" : fault);
          // A banner stays above dialogs that were opened later, so the other dialog has to close first.
          if (!fault.empty()) std::swap(open_.front(), open_.back());
          waitsUntil_ = call.elapsed + kAnimationSeconds;
          continue;
        }
      }
      presses_ = 0;
      open_.pop_back();
    }
    DlgPanelCtr::Instance()->HideAtOnce();  // the samples may have opened more dialogs
    if (++pairIndex_ == names_.size() * names_.size()) return Result::Done;
    OpenNextPair(call);
    return Result::Running;
  }

 private:
  static constexpr double kAnimationSeconds = 0.8;  // for a dialog to open or close
  static constexpr int kMaxPresses = 10;

  std::string_view LowerName() const { return names_[pairIndex_ / names_.size()]; }
  std::string_view UpperName() const { return names_[pairIndex_ % names_.size()]; }

  void OpenNextPair(const Script::Call& call) {
    const std::string_view lower = LowerName(), upper = UpperName();
    DlgPanelCtr& host = *DlgPanelCtr::Instance();
    open_ = {{lower, host.OpenSample(lower)}};
    if (lower != upper) open_.emplace_back(upper, host.OpenSample(upper));
    waitsUntil_ = call.elapsed + kAnimationSeconds;
  }
  /// Returns an empty text, or the reason why the button can't be pressed.
  static std::string PressCloseButton(const DoTweenAnimationPanel& dialog) {
    Button* button = FindCloseButton(dialog);
    if (!button) return "it has no button";
    std::string why;
    if (!canTouch(button->node(), &why)) return why;
    button->OnClick();
    return {};
  }
  Result Fail(Script::Call& call, std::string_view name, const std::string& why) {
    call.error = std::string(UpperName()) + " above " + std::string(LowerName()) + ": " + std::string(name) +
                 ": " + why;
    return Result::Failed;
  }

  std::vector<std::string_view> names_;
  std::vector<std::pair<std::string_view, Ref<DoTweenAnimationPanel>>> open_;  // the upper dialog is the last
  size_t pairIndex_ = 0;
  int presses_ = 0;
  double waitsUntil_ = 0;  // value of `Script::Call::elapsed` at which the next press or check is due
};
}  // namespace

void addDialogCommands() {
  Script::add("open", Open);
  Script::add("pairs", [pairsCommand = PairsCommand()](Script::Call& call) mutable {
    return pairsCommand.Step(call);
  });
}
