#include "engine/scene/Component.h"

#include <algorithm>

#include "engine/scene/Node.h"
#include "engine/scene/SceneRunner.h"

void Component::setEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (node_) SceneRunner::instance().refresh(*this);
}

bool Component::active() const { return enabled_ && node_ && node_->activeInTree(); }

void Component::destroy() {
  if (!alive() || !node_) return;
  auto& runner = SceneRunner::instance();
  runner.end(*this);
  auto& all = node_->components_;
  const auto at = std::find_if(all.begin(), all.end(), [&](auto& c) { return c.get() == this; });
  if (at == all.end()) return;
  runner.destroyLater(std::move(*at));
  all.erase(at);
  ++node_->treeVersion_;
}
