/*
 * Gives effects below a node their draw depth, either once at start or again whenever a widget's
 * depth changes.
 */
#include "workbench/effects/DrawOrder.h"

#include "engine/draw/Renderer.h"
#include "engine/ui/Particles.h"

void EffectRenderQ::Start() {
  if (!target && node().parent()) target = node().parent()->get<Widget>();
  AdjustRQ();
}

void EffectRenderQ::AdjustRQ() {
  // Particles added later keep their own depth until the widget's depth changes.
  if (!target || target->depth == oldRQ) return;
  oldRQ = target->depth;
  for (Particles* effect : node().allBelow<Particles>()) effect->depth = oldRQ + 1;
}

void SetRenderQ::Start() {
  for (Particles* effect : node().allBelow<Particles>()) effect->depth = RenderQ;
  for (SceneDrawer* drawer : node().allBelow<SceneDrawer>()) drawer->drawOrder = RenderQ;
}
