#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/ScrollView.h"

/// A list that creates only the rows in view, and two more lines at each end. So a thousand rows cost as much
/// as ten. It is a part of `common/List`:
///   rows->Show(int(ranks.size()), "UI/RankItem", [this](Node& row, int i) { ... });
///   rows->onButton = [this](int i, std::string_view button) { ... };   // any button inside a row
class RowList : public Component {
 public:
  FIELDS(Component, gap, perLine, margin, varied, none, sample, samples)
  using Fill = std::function<void(Node& row, int index)>;
  using LayoutOf = std::function<std::string_view(int index)>;

  Vec2 gap{8, 5};    ///< between neighbours and between lines
  int perLine = 1;   ///< rows side by side in one line
  float margin = 0;  ///< before the first line and after the last one
  /// The height of a row depends on its content: chats, mails. `Show` and `Refresh` then fill all rows, to
  /// measure them.
  bool varied = false;
  Maybe<Node> none;    ///< shown while the list is empty
  std::string sample;  ///< for sample data in a layout's "show": fills the list with rows of this layout
  int samples = 0;     ///< number of these rows

  /// Shows a new list from its beginning. `fill` must set everything that differs between rows, because the
  /// list uses the nodes of rows again.
  void Show(int count, std::string_view layout, Fill fill);
  /// For rows with different layouts.
  void Show(int count, LayoutOf layout, Fill fill);
  /// Fills the rows again after their data has changed, and keeps the scroll position.
  void Refresh(int count);
  void Refresh() { Refresh(count_); }
  /// Scrolls a row to the middle of the view, or as close as possible.
  void ScrollTo(int index, bool instant = false);

  int Count() const { return count_; }
  /// Returns the index of the row that contains a node; -1 if no row does.
  int IndexOf(const Node& inside) const;
  /// Returns the node of a row; null unless the row is in view or close to it.
  Node* RowAt(int index) const;
  std::function<void(int index, std::string_view button)> onButton;
  /// For lists whose rows can move: returns a unique name for the content of a row. When the content under a
  /// finger changes, the press clicks nothing, so the player can't hit the wrong row. Without names, every
  /// row counts as changed when the number of rows changes.
  std::function<std::string(int index)> nameOf;

  void Start() override;
  void Enable() override;
  void LateUpdate(float dt) override;

 private:
  struct Row {
    int index;
    std::string layout;
    Ref<Node> node;
    std::string name{};  ///< from `nameOf`
  };
  ScrollView* View() const { return node().above<ScrollView>(); }
  void MeasureLines();
  /// Gives a node to each row in view. `fillAll`: also fills the rows again that have a node already.
  void UpdateRows(bool fillAll);
  void PositionRow(const Row& row) const;
  Row TakeRow(int index);
  void Release(Row row);
  Node& CreateRow(const std::string& layout);
  int LineAtDistance(float distance) const;
  void UpdateContentName(Row& row) const;

  int count_ = 0;
  bool mustRefill_ = false;  // the next `LateUpdate` fills all rows again
  Vec2 viewSize_{0};
  LayoutOf layout_;
  Fill fill_;
  std::vector<float> lineStarts_{0};                    // start of each line, and the end of the last line
  std::map<std::string, Vec2, std::less<>> sizes_;      // of a row, by layout
  std::vector<Row> rows_;                               // the rows that have a node
  std::pair<int, int> neededRows_{0, 0};                // in view or close to it: first row, and end
  std::map<std::string, std::vector<Ref<Node>>> idle_;  // unused nodes, by layout
};
