#include "ui/list/RowList.h"

#include <algorithm>
#include <utility>

#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/FitText.h"
#include "ui/panel/BasePanel.h"

namespace {
constexpr int kSpareLines = 2;

/// Returns whether a finger is on the row. That finger scrolls the list, so the row has to stay.
bool Pressed(const Node& row) {
  return touch().isPressed(row) || std::any_of(row.children().begin(), row.children().end(),
                                               [](auto& child) { return Pressed(*child); });
}
Vec2 SizeOf(const Node& row) {
  const Widget* widget = row.get<Widget>();
  return widget ? widget->size : Vec2(0);
}
}  // namespace

void RowList::Show(int count, std::string_view layout, Fill fill) {
  Show(
      count, [layout = std::string(layout)](int) -> std::string_view { return layout; }, std::move(fill));
}

void RowList::Show(int count, LayoutOf layout, Fill fill) {
  layout_ = std::move(layout);
  fill_ = std::move(fill);
  for (auto& row : rows_) Put(std::move(row));
  rows_.clear();
  count_ = count;
  Measure();
  List()->reset();
  Place(true);
}

void RowList::Refresh(int count) {
  if (!fill_) return;
  count_ = count;
  Measure();
  List()->moveIntoBounds(true);
  Place(true);
}

// ---- measures

/// Creates an inactive row of this layout, to be filled or only measured.
Node& RowList::Make(const std::string& layout) {
  Node* made = instantiate(layout, &node(), false);
  if (!made) throw std::runtime_error("no layout for the rows: " + layout);
  for (Button* button : made->allBelow<Button>())
    button->onClick.connect(*this, [this, button] {
      if (const int index = IndexOf(button->node()); index >= 0 && onButton)
        onButton(index, button->node().name());
    });
  sizes_.emplace(layout, SizeOf(*made));
  return *made;
}

void RowList::Measure() {
  if (none) SetItemVisible(none, count_ == 0);
  const bool vertical = List()->vertical;
  lines_.assign(1, 0);
  float longest = 0;
  for (int i = 0; i < count_; ++i) {
    const std::string layout(layout_(i));
    if (!sizes_.contains(layout)) idle_[layout].push_back(&Make(layout));
    Vec2 size = sizes_.find(layout)->second;
    if (varied) {
      auto& idle = idle_[layout];
      if (idle.empty()) idle.push_back(&Make(layout));
      Node& stick = *idle.back();
      fill_(stick, i);
      for (FitText* fit : stick.allBelow<FitText>()) fit->Apply();
      size = SizeOf(stick);
    }
    longest = std::max(longest, vertical ? size.y + gap.y : size.x + gap.x);
    if ((i + 1) % perLine != 0 && i + 1 != count_) continue;
    lines_.push_back(lines_.back() + longest);
    longest = 0;
  }
  const float length = std::max(lines_.back() - (vertical ? gap.y : gap.x), 0.0f);
  ScrollView& list = *List();
  list.boundsOverride = [&list, length, before = margin] {
    const Rect view = list.viewAtStart();
    return list.vertical ? Rect{view.x, view.y + view.h - before - length, view.w, length}
                         : Rect{view.x + before, view.y, length, view.h};
  };
  list.contentChanged();
}

/// Returns the line at this distance from the beginning of the list.
int RowList::LineAt(float way) const {
  return int(std::upper_bound(lines_.begin(), lines_.end(), way) - lines_.begin()) - 1;
}

// ---- rows

void RowList::PlaceRow(const Row& row) const {
  const ScrollView& list = *List();
  const Rect view = list.viewAtStart();
  const int line = row.index / perLine, column = row.index % perLine;
  const Vec2 size = varied ? SizeOf(*row.node) : sizes_.find(row.layout)->second;
  const float start = lines_[size_t(line)] + margin;
  const float aside = float(column) - float(perLine - 1) / 2;
  const Vec2 middle{view.x + view.w / 2, view.y + view.h / 2};
  const Vec2 at = list.vertical
                      ? Vec2{middle.x + aside * (size.x + gap.x), view.y + view.h - start - size.y / 2}
                      : Vec2{view.x + start + size.x / 2, middle.y - aside * (size.y + gap.y)};
  row.node->setPosition(Vec3(at, 0) - node().position());
}

RowList::Row RowList::Take(int index) {
  std::string layout(layout_(index));
  auto& idle = idle_[layout];
  if (idle.empty()) idle.push_back(&Make(layout));
  const Ref<Node> row = idle.back();
  idle.pop_back();
  row->setName("row" + std::to_string(index));
  ShowAsLaidOut(*row);
  return {index, std::move(layout), row};
}

void RowList::Put(Row row) {
  if (!row.node) return;
  row.node->setActive(false);
  idle_[row.layout].push_back(row.node);
}

void RowList::Place(bool fillAll) {
  const ScrollView& list = *List();
  const Rect start = list.viewAtStart(), now = list.node().get<Panel>()->clipRect();
  if (const Vec2 size{start.w, start.h}; size != size_) {  // the size of the window may have changed
    size_ = size;
    fillAll = true;
  }
  if (fillAll) revived_ = false;
  const float from = list.vertical ? start.y + start.h - now.y - now.h : now.x - start.x;
  const int first = std::max(0, (LineAt(from - margin) - kSpareLines) * perLine);
  const int last =
      std::min(count_, (LineAt(from - margin + (list.vertical ? now.h : now.w)) + 1 + kSpareLines) * perLine);
  const auto wanted = [&](const Row& row) { return row.index >= first && row.index < last; };
  if (!fillAll && wanted_ == std::pair(first, last)) return;
  wanted_ = {first, last};

  std::vector<Row> stay;
  for (Row& row : rows_) {
    const bool same = row.node && row.index < count_ && layout_(row.index) == row.layout;
    if (same && (wanted(row) || Pressed(*row.node)))
      stay.push_back(std::move(row));
    else
      Put(std::move(row));
  }
  rows_ = std::move(stay);
  const size_t old = rows_.size();
  for (int i = first; i < last; ++i)
    if (!RowAt(i)) rows_.push_back(Take(i));
  for (size_t i = fillAll ? 0 : old; i < rows_.size(); ++i) {
    Rename(rows_[i]);
    const Row row = rows_[i];
    tryCall(node().path(), [&] { fill_(*row.node, row.index); });
    if (varied)
      for (FitText* fit : row.node->allBelow<FitText>()) fit->Apply();
    PlaceRow(row);
  }
}

void RowList::Rename(Row& row) const {
  std::string now = nameOf ? nameOf(row.index) : std::to_string(count_);
  if (std::exchange(row.name, now) != now) touch().clickEffectChanged(*row.node);
}

Node* RowList::RowAt(int index) const {
  for (const Row& row : rows_)
    if (row.index == index) return row.node.get();
  return nullptr;
}

int RowList::IndexOf(const Node& inside) const {
  for (const Node* at = &inside; at; at = at->parent())
    if (at->parent() == &node())
      for (const Row& row : rows_)
        if (row.node.get() == at) return row.index;
  return -1;
}

void RowList::ScrollTo(int index, bool instant) {
  if (index < 0 || index >= count_) return;
  const ScrollView& list = *List();
  const Rect view = list.viewAtStart();
  const size_t line = size_t(index / perLine);
  const float middle = margin + (lines_[line] + lines_[line + 1]) / 2;
  List()->centerOn(list.vertical ? Vec2{view.x + view.w / 2, view.y + view.h - middle}
                                 : Vec2{view.x + middle, view.y + view.h / 2},
                   instant);
  if (instant) Place(false);
}

void RowList::Start() {
  if (samples == 0 || fill_) return;
  Show(samples, sample, [](Node& row, int i) {
    const Node* caption = row.find("caption");
    if (Label* label = caption ? caption->get<Label>() : nullptr) label->setText(std::to_string(i + 1));
  });
}

/// Showing a dialog activates all nodes in it, also the unused rows.
void RowList::Enable() {
  for (auto& [layout, nodes] : idle_)
    for (auto& idle : nodes)
      if (idle) idle->setActive(false);
  if (none && fill_) none->setActive(count_ == 0);
  revived_ = true;  // nodes that `fill` had hidden are active again, too
}

void RowList::LateUpdate(float) {
  if (fill_) Place(std::exchange(revived_, false));
}
