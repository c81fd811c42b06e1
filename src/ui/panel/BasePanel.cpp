#include "ui/panel/BasePanel.h"

#include <utility>

#include "core/screen/ScreenAdaptor.h"

void BasePanel::RunOnce(Callback& slot) {
  if (Callback call = std::exchange(slot, nullptr)) call();
}

void BasePanel::ForceHide() {
  SetItemVisible(&node(), false);
  SetNotVisible();
}

void BasePanel::SetParent(Node& parent) {
  node().setParent(&parent);
  node().setPosition({0, 0, 0});
  node().setScale(1);
  node().setEuler({0, 0, 0});
  if (auto* adaptor = node().get<ScreenAdaptor>()) adaptor->Resize();
}
