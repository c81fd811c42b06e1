#pragma once
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/Widget.h"

/// Prevents presses on the interface from also clicking an ad. A press clicks an ad by hitting its `Volume`.
/// So while a finger is down, the `Volume`s below this node are enabled only if `Allows` returns true.
class ImmersiveClickGuard : public Component {
 public:
  void Update(float dt) override;

 protected:
  /// Returns whether a press may click an ad. `top` is the topmost widget at the finger, or null. Not called
  /// for presses that the interface ignores: they never click an ad.
  virtual bool Allows(const Widget* top) const = 0;
};

/// For ads behind the interface: a press on any widget is blocked, except on widgets inside the `ignoreUi`
/// nodes.
class ImmersiveWorldClickGuard : public ImmersiveClickGuard {
 public:
  std::vector<Ref<Node>> ignoreUi;

 protected:
  bool Allows(const Widget* top) const override;
};

/// For ads in the interface: a press is allowed only if the topmost widget is inside `adUiHost`, and visible.
class ImmersiveUiHostClickGuard : public ImmersiveClickGuard {
 public:
  Ref<Node> adUiHost;

 protected:
  bool Allows(const Widget* top) const override;
};
