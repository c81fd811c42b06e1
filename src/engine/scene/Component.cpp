/*
 * Switches components on and off and takes them out of their node, leaving the hooks and the final
 * deletion to the scene runner.
 */
#include "engine/scene/Component.h"

#include <algorithm>

#include "engine/scene/Node.h"
#include "engine/scene/SceneRunner.h"

void Component::setEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (node_) SceneRunner::instance().enableOrDisable(*this);
}

bool Component::active() const { return enabled_ && node_ && node_->activeInTree(); }

void Component::destroy() {
  if (!alive() || !node_) return;
  auto& runner = SceneRunner::instance();
  runner.endComponent(*this);
  auto& siblings = node_->components_;
  const auto at = std::find_if(siblings.begin(), siblings.end(), [&](auto& c) { return c.get() == this; });
  if (at == siblings.end()) return;
  // Ownership moves to the runner before the erase, which would otherwise delete this object
  // inside its own method.
  runner.destroyLater(std::move(*at));
  siblings.erase(at);
  ++node_->treeVersion_;
}
