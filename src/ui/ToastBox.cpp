#include "ui/ToastBox.h"

#include "engine/scene/Node.h"
#include "platform/Platform.h"

void ToastBox::Create() {
  Platform::onToast.AddListener(*this, [this](const std::string& text) { Show(text); });
}

void ToastBox::Show(const std::string& text) {
  constexpr double kToastSeconds = 2;
  label->setText(text);
  SetItemVisible(toast, true);
  hide_.stop();
  // The loop calls this function twice: the first call waits, the second call hides the toast.
  hide_ = loop().start(*this, [this, hasWaited = false]() mutable {
    if (!std::exchange(hasWaited, true))
      return Wait::forSeconds(kToastSeconds, /*realTime=*/true);  // also in a paused match
    SetItemVisible(toast, false);
    return Wait::done();
  });
}
