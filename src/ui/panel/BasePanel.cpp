/*
 * Provides the steps from which panels build their opening and closing. Appear activates the panel
 * and marks it visible, PushToStack registers it with the scene, and ReleaseTouches gives up its
 * touches when it starts to close. None of these calls another, so a derived class has to combine
 * them.
 */
#include "ui/panel/BasePanel.h"

#include <utility>

#include "core/log/Debuger.h"
#include "core/screen/ScreenAdaptor.h"
#include "engine/input/Touch.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

void ShowAsInLayout(Node& node) {
  if (node.activeSelf()) return;
  // The parent is still inactive, so this doesn't call `Enable`.
  const auto resetChildren = [](auto& self, Node& parent) -> void {
    for (auto& child : parent.children()) {
      // Undoes changes made while the node was in use; a child without `layoutPart` is switched
      // on.
      child->setActive(!child->layoutPart || child->layoutPart->active);
      self(self, *child);
    }
  };
  resetChildren(resetChildren, node);
  node.setActive(true);
}

void BasePanel::PushToStack() {
  if (Input* typing = Input::current()) typing->blur();  // this panel covers the text field
  if (SceneCtr* scene = GameMgr::SceneForDialogs()) scene->AddPanel(this);
}

void BasePanel::Appear() {
  ShowAsInLayout(node());
  if (auto* panel = node().get<Panel>()) panel->ignorePressesBriefly();
  // Set before `onAppear`, so that the callback already finds the panel visible.
  SetVisible(true);
  if (onAppear) onAppear();
}

void BasePanel::ReleaseTouches() {
  if (auto* panel = node().get<Panel>()) panel->ignorePressesWhileClosing();
  touch().ignoreOutdatedClicks(node());  // a finger that is already on the panel must not click either
}

void BasePanel::SetVisible(bool visible) {
  if (m_IsVisible == visible) return;
  m_IsVisible = visible;
  if (IsScreen()) Debuger::Log("Screen", "{} {}", node().name(), visible ? "opens" : "has closed");
}

void BasePanel::ClearAndCall(Callback& slot) {
  if (Callback call = std::exchange(slot, nullptr)) call();
}

// Callbacks stay in their slots and wait for the next show or hide that ends normally.
void BasePanel::ForceHide() {
  SetItemVisible(&node(), false);
  SetNotVisible();
}

void BasePanel::SetParent(Node& parent) {
  node().setParent(&parent);
  node().setPosition({0, 0, 0});
  node().setScale(1);
  node().setEuler({0, 0, 0});
  // Comes last, since the resets above would overwrite a position or scale set by it.
  if (auto* adaptor = node().get<ScreenAdaptor>()) adaptor->Resize();
}
