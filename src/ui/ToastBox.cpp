#include "ui/ToastBox.h"

#include "engine/scene/Node.h"
#include "platform/Platform.h"

void ToastBox::Create() {
  Platform::onToast.AddListener(*this, [this](const std::string& text) { Show(text); });
}

void ToastBox::Show(const std::string& text) {
  constexpr double kSeconds = 2;
  label->setText(text);
  SetItemVisible(toast, true);
  hide_.stop();
  hide_ = loop().start(*this, [this, shown = false]() mutable {
    if (!std::exchange(shown, true)) return Wait::forSeconds(kSeconds, true);  // also in a paused match
    SetItemVisible(toast, false);
    return Wait::done();
  });
}
