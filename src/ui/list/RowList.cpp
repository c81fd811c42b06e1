/*
 * Shows a long list with few nodes: rows that leave the neighbourhood of the view give their node
 * to `idle_`, from which TakeRow serves new rows with the same layout. Show and Refresh first
 * measure the lines, since the scroll bounds and the choice of rows both depend on `lineStarts_`,
 * then call UpdateRows to fill all needed rows. Afterwards LateUpdate calls UpdateRows in each
 * frame, which does little until the needed range or the size of the view changes.
 */
#include "ui/list/RowList.h"

#include <algorithm>
#include <utility>

#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/FitText.h"
#include "ui/panel/BasePanel.h"

namespace {
constexpr int kSpareLines = 2;  // lines beyond each end of the view whose rows have nodes, too

Vec2 RowSize(const Node& row) {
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
  for (auto& row : rows_) Release(std::move(row));
  rows_.clear();
  count_ = count;
  MeasureLines();
  View()->reset();
  UpdateRows(/*fillAll=*/true);
}

void RowList::Refresh(int count) {
  if (!fill_) return;
  count_ = count;
  MeasureLines();
  // Needs the new bounds from MeasureLines: a list that has become shorter would otherwise stay
  // scrolled beyond its end.
  View()->moveIntoBounds(/*instant=*/true);
  UpdateRows(/*fillAll=*/true);
}

// ---- measures

/// Creates an inactive row of this layout, to be filled or only measured.
Node& RowList::CreateRow(const std::string& layout) {
  Node* created = instantiate(layout, &node(), /*active=*/false);
  if (!created) throw std::runtime_error("no layout for the rows: " + layout);
  for (Button* button : created->allBelow<Button>())
    button->onClick.connect(*this, [this, button] {
      // The button is connected once, but its node serves many rows over time, so the index is
      // looked up at the click. An idle row gives -1.
      if (const int index = IndexOf(button->node()); index >= 0 && onButton)
        onButton(index, button->node().name());
    });
  sizes_.emplace(layout, RowSize(*created));
  return *created;
}

// Gives `lineStarts_` one entry more than there are lines. In a vertical list, five rows 40 high
// with two per line and a gap of 5 give 0, 45, 90, 135, and the length is 130 because no gap
// follows the last line.
void RowList::MeasureLines() {
  if (none) SetItemVisible(none, count_ == 0);
  const bool vertical = View()->vertical;
  lineStarts_.assign(1, 0);
  float lineLength = 0;  // of the longest row in the line, with the gap
  for (int i = 0; i < count_; ++i) {
    const std::string layout(layout_(i));
    if (!sizes_.contains(layout)) idle_[layout].push_back(&CreateRow(layout));
    Vec2 size = sizes_.find(layout)->second;
    if (varied) {
      auto& idle = idle_[layout];
      if (idle.empty()) idle.push_back(&CreateRow(layout));
      // One idle node is filled for each index in turn and stays idle with the last content.
      // UpdateRows fills it again once it is taken for a row.
      Node& measuredRow = *idle.back();
      fill_(measuredRow, i);
      for (FitText* fit : measuredRow.allBelow<FitText>()) fit->Apply();
      size = RowSize(measuredRow);
    }
    lineLength = std::max(lineLength, vertical ? size.y + gap.y : size.x + gap.x);
    const bool isLastInLine = (i + 1) % perLine == 0 || i + 1 == count_;
    if (!isLastInLine) continue;
    lineStarts_.push_back(lineStarts_.back() + lineLength);
    lineLength = 0;
  }
  const float length = std::max(lineStarts_.back() - (vertical ? gap.y : gap.x), 0.0f);
  ScrollView& list = *View();
  // A function, so that the bounds follow when the view is resized. The y axis points up: the
  // first line is at the top, and the rectangle starts at the lower end of the list.
  list.boundsOverride = [&list, length, before = margin] {
    const Rect view = list.viewAtStart();
    return list.vertical ? Rect{view.x, view.y + view.h - before - length, view.w, length}
                         : Rect{view.x + before, view.y, length, view.h};
  };
  list.contentChanged();
}

/// Returns the line at this distance from the beginning of the list.
int RowList::LineAtDistance(float distance) const {
  return int(std::upper_bound(lineStarts_.begin(), lineStarts_.end(), distance) - lineStarts_.begin()) - 1;
}

// ---- rows

void RowList::PositionRow(const Row& row) const {
  const ScrollView& list = *View();
  const Rect view = list.viewAtStart();
  const int line = row.index / perLine, column = row.index % perLine;
  const Vec2 size = varied ? RowSize(*row.node) : sizes_.find(row.layout)->second;
  const float start = lineStarts_[size_t(line)] + margin;
  // Centres the columns: three per line give -1, 0 and 1, two give -0.5 and 0.5.
  const float columnOffset = float(column) - float(perLine - 1) / 2;
  const Vec2 middle{view.x + view.w / 2, view.y + view.h / 2};
  const Vec2 position =
      list.vertical ? Vec2{middle.x + columnOffset * (size.x + gap.x), view.y + view.h - start - size.y / 2}
                    : Vec2{view.x + start + size.x / 2, middle.y - columnOffset * (size.y + gap.y)};
  row.node->setPosition(Vec3(position, 0) - node().position());
}

RowList::Row RowList::TakeRow(int index) {
  std::string layout(layout_(index));
  auto& idle = idle_[layout];
  if (idle.empty()) idle.push_back(&CreateRow(layout));
  const Ref<Node> row = idle.back();
  idle.pop_back();
  row->setName("row" + std::to_string(index));
  // Works because idle rows are inactive: nodes that `fill` hid or showed for the former row go
  // back to their state in the layout.
  ShowAsInLayout(*row);
  return {index, std::move(layout), row};
}

/// Hides the row and keeps its node for another row.
void RowList::Release(Row row) {
  if (!row.node) return;
  row.node->setActive(false);
  idle_[row.layout].push_back(row.node);
}

void RowList::UpdateRows(bool fillAll) {
  const ScrollView& list = *View();
  const Rect viewAtStart = list.viewAtStart(), view = list.node().get<Panel>()->clipRect();
  if (const Vec2 size{view.w, view.h}; size != viewSize_) {  // the player may have resized the window
    viewSize_ = size;
    fillAll = true;
  }
  // A full fill also covers the one that Enable asked for.
  if (fillAll) mustRefill_ = false;
  const float scrolled =
      list.vertical ? viewAtStart.y + viewAtStart.h - view.y - view.h : view.x - viewAtStart.x;
  const float viewLength = list.vertical ? view.h : view.w;
  const int firstLine = LineAtDistance(scrolled - margin) - kSpareLines;
  const int endLine = LineAtDistance(scrolled - margin + viewLength) + 1 + kSpareLines;
  const int first = std::max(0, firstLine * perLine), end = std::min(count_, endLine * perLine);
  const auto isNeeded = [&](const Row& row) { return row.index >= first && row.index < end; };
  if (!fillAll && neededRows_ == std::pair(first, end)) return;
  neededRows_ = {first, end};

  std::vector<Row> keptRows;
  for (Row& row : rows_) {
    // The finger on a pressed row scrolls the list, so the row has to stay.
    const bool canStay = row.node && row.index < count_ && layout_(row.index) == row.layout;
    if (canStay && (isNeeded(row) || touch().isPressedWithin(*row.node)))
      keptRows.push_back(std::move(row));
    else
      Release(std::move(row));
  }
  rows_ = std::move(keptRows);
  const size_t keptCount = rows_.size();
  for (int i = first; i < end; ++i)
    if (!RowAt(i)) rows_.push_back(TakeRow(i));
  for (size_t i = fillAll ? 0 : keptCount; i < rows_.size(); ++i) {
    UpdateContentName(rows_[i]);
    // A copy, because `fill_` may call back into the list and change `rows_`.
    const Row row = rows_[i];
    tryCall(node().path(), [&] { fill_(*row.node, row.index); });
    if (varied)
      for (FitText* fit : row.node->allBelow<FitText>()) fit->Apply();
    // Comes after the fill, which decides the size of a varied row.
    PositionRow(row);
  }
}

/// When the content of a row has changed, cancels a press on it.
void RowList::UpdateContentName(Row& row) const {
  std::string newName = nameOf ? nameOf(row.index) : std::to_string(count_);
  if (std::exchange(row.name, newName) != newName) touch().ignoreOutdatedClicks(*row.node);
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
  const ScrollView& list = *View();
  const Rect view = list.viewAtStart();
  const size_t line = size_t(index / perLine);
  // The extra last entry makes `line + 1` valid for the last line, too. With starts 45 and 90, the
  // middle is at 67.5 plus the margin.
  const float middle = margin + (lineStarts_[line] + lineStarts_[line + 1]) / 2;
  View()->centerOn(list.vertical ? Vec2{view.x + view.w / 2, view.y + view.h - middle}
                                 : Vec2{view.x + middle, view.y + view.h / 2},
                   instant);
  // Lets the caller use RowAt at once; an animated scroll leaves this to LateUpdate.
  if (instant) UpdateRows(/*fillAll=*/false);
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
  mustRefill_ = true;  // nodes that `fill` had hidden are active again, too
}

void RowList::LateUpdate(float) {
  if (fill_) UpdateRows(std::exchange(mustRefill_, false));
}
