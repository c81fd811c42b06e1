/*
 * Runs two queues of texts. Each Update starts the next text once `isShowing` is false, and the
 * end of the animation clears that flag. The banner's tweens only change `value1`, which Update
 * turns into a height; large texts are tweened directly. Code that kills a running sequence must
 * also clear the flag or append a new ending, since otherwise the queue would stall.
 */
#include "ui/inf/TipWidgetManager.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Node.h"
#include "engine/ui/UiTweens.h"

// ---- the banner for rule tips

void TipWidgetManager::AddTip(std::string_view text) {
  // Compares with the newest waiting tip or, if none waits, with the visible one. So A, B, A keeps
  // all three, but A, A only one.
  const std::string last = !tips.empty() ? tips.back() : isShowing ? dsp->text : "";
  if (text != last) tips.emplace_back(text);
}

void TipWidgetManager::Clear() {
  tips.clear();
  slide_.kill();
  isShowing = false;
  bg->node().setY(startY);
  SetItemVisible(bg, false);
}

void TipWidgetManager::DismissAll() {
  tips.clear();
  if (!isShowing) return;
  slide_.kill();
  slide_ = sequence(*this);
  // Starts at `value1` because the banner may still be on its way up.
  SlideBack(value1, 0.25f);
}

Tween TipWidgetManager::Slide(float from, float to, float seconds) {
  return tween(*this, from, to, seconds, [this](float v) { value1 = v; }).ease(Ease::SineOut);
}

void TipWidgetManager::SlideBack(float from, float seconds) {
  slide_.append(Slide(from, 0, seconds)).then([this] {
    isShowing = false;
    SetItemVisible(bg, false);
  });
}

void TipWidgetManager::Update(float) {
  if (isShowing) return bg->node().setY(startY + (endY - startY) * value1);
  if (tips.empty()) return;
  constexpr float kMaxTextWidth = 780, kMargin = 20;
  dsp->setText(tips.front());
  tips.pop_front();
  const float halfWidth = std::trunc(dsp->textSize(kMaxTextWidth).x / 2) + kMargin;
  dsp->size.x = bg->size.x = 2 * halfWidth;
  isShowing = true;
  value1 = 0;
  SetItemVisible(bg, true);
  // Read after the pop, so it counts only later tips: 0.4 + 1.2 + 0.3 = 1.9 s, against 4 s for a
  // lone tip. A tip added later doesn't shorten the running one.
  const bool othersAreWaiting = !tips.empty();
  slide_ = sequence(*this);
  slide_.append(Slide(0, 1, othersAreWaiting ? 0.4f : 1)).wait(othersAreWaiting ? 1.2f : 2);
  SlideBack(1, othersAreWaiting ? 0.3f : 1);
}

// ---- large texts

void DynamicTipWidget::AddTip(std::string_view text, Color color, int flashes) {
  // A waiting text keeps its place and takes the new colour and flashes. The visible text is no
  // longer in `tips`, so it can be queued again.
  for (auto& tip : tips)
    if (tip.text == text) {
      tip.color = color;
      tip.flashes = flashes;
      return;
    }
  tips.push_back({std::string(text), color, flashes});
}

bool DynamicTipWidget::HasTip(std::string_view text) const {
  return (isShowing && shown_.text == text) ||
         std::any_of(tips.begin(), tips.end(), [&](auto& tip) { return tip.text == text; });
}

void DynamicTipWidget::RemoveTip(std::string_view text) {
  std::erase_if(tips, [&](auto& tip) { return tip.text == text; });
  if (isShowing && shown_.text == text) EndAnimation();
}

void DynamicTipWidget::Clear() {
  tips.clear();
  EndAnimation();
}

void DynamicTipWidget::EndAnimation() {
  animation_.kill();
  isShowing = false;
  SetItemVisible(widget, false);
}

void DynamicTipWidget::Update(float) {
  if (isShowing || tips.empty() || (mustWait && mustWait())) return;
  shown_ = tips.front();
  tips.pop_front();
  dsp->setText(shown_.text);
  dsp->color = shown_.color;
  isShowing = true;
  SetItemVisible(widget, true);
  widget->setAlpha(0);
  animation_ = sequence(*this);
  if (shown_.flashes > 0) {
    constexpr float kHalfFlash = 0.3f;
    animation_.append(tween(*this, alpha(*widget), 1.0f, kHalfFlash).from(0.0f).ease(Ease::SineIn));
    animation_.append(tween(*this, alpha(*widget), 0.0f, kHalfFlash).ease(Ease::SineIn));
    // One round is 0.6 s, so three flashes take 1.8 s.
    animation_.loops(shown_.flashes);
  } else {
    animation_.append(tween(*this, alpha(*widget), 1.0f, 0.25f).from(0.0f));
    animation_.join(tween(*this, uniformScale(widget->node()), 1.0f, 0.35f).from(0.7f).ease(Ease::BackOut));
    animation_.wait(0.9f);
    animation_.append(tween(*this, alpha(*widget), 0.0f, 0.3f));
  }
  animation_.then([this] { EndAnimation(); });
}
