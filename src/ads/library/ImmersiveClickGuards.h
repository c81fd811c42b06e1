#pragma once
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/Widget.h"

/// Keeps presses that are meant for the interface from clicking the adverts below its node. While no finger
/// is down they can be clicked.
class ImmersiveClickGuard : public Component {
 public:
  void Update(float dt) override;

 protected:
  /// May a press whose topmost widget is this one click an advert?
  virtual bool Allows(const Widget* top) const = 0;
};

/// For adverts behind the interface: whatever lies over them blocks, but for `ignoreUi` and what is inside.
class ImmersiveWorldClickGuard : public ImmersiveClickGuard {
 public:
  std::vector<Ref<Node>> ignoreUi;

 protected:
  bool Allows(const Widget* top) const override;
};

/// For adverts that are part of the interface: only their own place may be on top.
class ImmersiveUiHostClickGuard : public ImmersiveClickGuard {
 public:
  Ref<Node> adUiHost;

 protected:
  bool Allows(const Widget* top) const override;
};
