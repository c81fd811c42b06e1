#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/ScrollView.h"

/// A list that fills itself. Only the rows in view exist, and two more lines at each end, so that a thousand
/// cost what ten cost. Stands where `common/List` has it:
///   rows->Show(int(ranks.size()), "UI/RankItem", [this](Node& row, int i) { ... });
///   rows->onButton = [this](int i, std::string_view button) { ... };   // any button inside a row
class RowList : public Component {
 public:
  FIELDS(Component, gap, perLine, margin, varied, none, sample, samples)
  using Fill = std::function<void(Node& row, int index)>;
  using LayoutOf = std::function<std::string_view(int index)>;

  Vec2 gap{8, 5};       ///< between neighbours and between lines
  int perLine = 1;      ///< so many stand in a line
  float margin = 0;     ///< before the first line and after the last one
  bool varied = false;  ///< each row is as high as filling it makes it: chats, mails. All are filled once
  Maybe<Node> none;     ///< shown while there is nothing
  std::string sample;   ///< for a layout's "show": rows of this layout, with numbers as captions
  int samples = 0;

  /// New rows, from the beginning. `fill` gets the row of the layout and sets all that differs from row to
  /// row.
  void Show(int count, std::string_view layout, Fill fill);
  /// Rows that don't all look alike.
  void Show(int count, LayoutOf layout, Fill fill);
  /// The same list, its things changed: fills again and stays where the player was.
  void Refresh(int count);
  void Refresh() { Refresh(count_); }
  /// Brings a row into the middle, as far as the list reaches.
  void ScrollTo(int index, bool instant = false);

  int Count() const { return count_; }
  /// The row that a node belongs to; -1 when it is in none.
  int IndexOf(const Node& inside) const;
  /// The row, while it is in view or close to it.
  Node* RowAt(int index) const;
  std::function<void(int index, std::string_view button)> onButton;
  /// For rows that change places: what each one is about, by a name of its own. A finger on a row, or a
  /// second tap, means what it was put on, not what comes to stand there. Without names all rows are others
  /// once there are more or fewer.
  std::function<std::string(int index)> nameOf;

  void Start() override;
  void Enable() override;
  void LateUpdate(float dt) override;

 private:
  struct Row {
    int index;
    std::string layout;
    Ref<Node> node;
    std::string name{};  ///< by `nameOf`
  };
  ScrollView* List() const { return node().above<ScrollView>(); }
  void Measure();
  void Place(bool fillAll);
  void PlaceRow(const Row& row) const;
  Row Take(int index);
  void Put(Row row);
  Node& Make(const std::string& layout);
  int LineAt(float way) const;
  void Rename(Row& row) const;

  int count_ = 0;
  bool revived_ = false;
  Vec2 size_{0};  // of the view
  LayoutOf layout_;
  Fill fill_;
  std::vector<float> lines_{0};  // where each line begins, and behind the last where the next would
  std::map<std::string, Vec2, std::less<>> sizes_;
  std::vector<Row> rows_;                               // in use
  std::pair<int, int> wanted_{0, 0};                    // rows that are in view or close to it
  std::map<std::string, std::vector<Ref<Node>>> idle_;  // by layout
};
