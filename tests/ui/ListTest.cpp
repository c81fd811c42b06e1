#include <gtest/gtest.h>

#include "engine/input/Touch.h"
#include "engine/play/Stage.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "ui/UiCoreTypes.h"
#include "ui/list/RowList.h"
#include "ui/list/UIBetterGrid.h"

namespace {
/// Ten rows with a height of 50 in a view with a height of 100.
class ListTest : public testing::Test {
 protected:
  ListTest() {
    if (!types().find("UIBetterGrid")) addUiTypes();
    stage.load(R"({ "name": "list", "size": [200, 100], "children": [
      { "name": "view", "panel": { "clip": true, "clipTo": ".." }, "scroll": { "vertical": true }, "children": [
        { "name": "rows", "components": [{ "type": "UIBetterGrid", "cell": [0, 50], "atStart": true }] }] }] })");
    grid = stage.find("rows")->get<UIBetterGrid>();
    for (char name = 'j'; name >= 'a'; --name)  // in reverse order, so that the grid has to sort them
      instantiateText(std::string(R"({ "name": ")") + name +
                          R"(", "size": [200, 50], "touch": true, "components": [{ "type": "DragScroll" }],
                          "children": [{ "name": "mark", "active": false }] })",
                      &grid->node());
    grid->SortAlphabetically();
    stage.steps(3);
  }
  /// Returns the names in alphabetical order. The grid sorts only the positions: its children stay in the
  /// order in which they were added, from j to a.
  std::string ActiveRows() const {
    std::string names;
    for (auto& row : grid->node().children())
      if (row->activeSelf()) names = row->name() + names;
    return names;
  }
  Stage stage;
  UIBetterGrid* grid;
};

TEST_F(ListTest, OnlyRowsNearTheViewAreActive) {
  EXPECT_EQ(ActiveRows(), "abc");
  stage.tap("a");  // a row that was pressed before must not stay active
  grid->ScrollToBottom(/*immediate=*/true);
  stage.steps(3);
  EXPECT_EQ(ActiveRows(), "hij") << "the list must be as long as with all rows active";
  EXPECT_FALSE(stage.find("rows")->find("j/mark")->activeSelf()) << "nodes that a row hides must stay hidden";
}

TEST_F(ListTest, ARowStaysActiveWhileAFingerDragsTheList) {
  // The drag moves row a out of the view. The row must stay active until the finger lifts, because it passes
  // the drag on to the list. After that, the row is hidden like all others outside the view.
  ASSERT_TRUE(stage.drag("a", {0, 300}, 0.4f));
  stage.seconds(3);
  constexpr float kEnd = 400;  // the length of the rows without that of the view
  EXPECT_NEAR(stage.find("view")->position().y, kEnd, 1) << "the drag ended when the row left the view";
  EXPECT_EQ(ActiveRows().find('a'), std::string::npos);
  EXPECT_FALSE(stage.find("view")->get<ScrollView>()->moveIntoBounds(/*instant=*/true))
      << "the list must not stay beyond its end";
}

/// A thousand rows with a height of 44 in a view with a height of 300.
class RowListTest : public testing::Test {
 protected:
  RowListTest() {
    if (!types().find("RowList")) addUiTypes();
    stage.load(R"({ "use": "common/List", "name": "list" })");
    rows = stage.find("view/rows")->get<RowList>();
    Show(1000);
  }
  void Show(int count) {
    rows->Show(count, "common/Row", [this](Node& row, int i) {
      ++fillCount;
      row.find("caption")->get<Label>()->setText(prefix + std::to_string(i));
    });
    stage.steps(2);
  }
  std::string Caption(int i) {
    const Node* row = rows->RowAt(i);
    return row && row->activeSelf() ? row->find("caption")->get<Label>()->text : "";
  }
  Stage stage;
  RowList* rows;
  int fillCount = 0;
  std::string prefix = "#";
};

TEST_F(RowListTest, AThousandRowsNeedOnlyAFewNodes) {
  EXPECT_EQ(Caption(0) + Caption(5), "#0#5");
  // The view shows 7 rows, and the list keeps 2 more at each end.
  EXPECT_LE(rows->node().children().size(), 11u);
  EXPECT_LE(fillCount, 11);
  rows->ScrollTo(700, /*instant=*/true);
  stage.steps(2);
  EXPECT_EQ(Caption(700), "#700");
  EXPECT_EQ(Caption(0), "");
  EXPECT_LE(rows->node().children().size(), 14u);
  EXPECT_EQ(rows->IndexOf(*rows->RowAt(700)->find("icon")), 700);
}

TEST_F(RowListTest, ARefreshKeepsTheScrollPosition) {
  rows->ScrollTo(700, /*instant=*/true);
  stage.steps(2);
  const Vec3 position = rows->RowAt(700)->worldPosition();
  prefix = "!";
  rows->Refresh(1001);
  EXPECT_EQ(Caption(700), "!700");
  EXPECT_EQ(rows->RowAt(700)->worldPosition(), position);
  rows->Refresh(3);
  stage.steps(2);
  EXPECT_EQ(Caption(2), "!2") << "a list that became short must show its end";
  // The node "none" contains the text for an empty list.
  EXPECT_FALSE(stage.find("list")->find("none")->activeSelf());
  rows->Refresh(0);
  EXPECT_TRUE(stage.find("list")->find("none")->activeSelf());
}

TEST_F(RowListTest, ADoubleTapDoesNotPressTheRowThatMovesUp) {
  std::vector<std::string> names{"Ida", "Jon", "Wilma"};
  std::string rejected;
  rows->onButton = [&](int index, std::string_view) {
    rejected += names[size_t(index)] + " ";
    names.erase(names.begin() + index);
    rows->Refresh(int(names.size()));
  };
  rows->Show(int(names.size()), "common/ButtonRed", [](Node&, int) {});
  stage.steps(2);
  for (int taps = 0; taps < 2; ++taps) stage.tap("rows/row0");
  EXPECT_EQ(rejected, "Ida ");
  stage.seconds(0.3f);
  stage.tap("rows/row0");
  EXPECT_EQ(rejected, "Ida Jon ");
}

TEST_F(RowListTest, APressDoesNotCountForARowThatMovesUnderTheFinger) {
  const struct {
    bool hasNames;              // the list has `nameOf`, so it can recognise a row that has moved
    std::string before, after;  // the rows when the finger touches the first row, and when it lifts
    std::string pressed;
  } cases[] = {{false, "abc", "abc", "a"}, {false, "abc", "bc", ""}, {true, "abc", "bc", ""},
               {true, "abc", "bac", ""},   {true, "abc", "ab", "a"}, {true, "abc", "acb", "a"}};
  for (const auto& [hasNames, before, after, expected] : cases) {
    std::string names = before, pressed;
    if (hasNames) rows->nameOf = [&](int index) { return names.substr(size_t(index), 1); };
    rows->onButton = [&](int index, std::string_view) { pressed += names[size_t(index)]; };
    rows->Show(3, "common/ButtonRed", [](Node&, int) {});
    stage.steps(2);
    const Vec2 at = Touch::pixelOf(*stage.find("rows/row0")->get<Widget>());
    touch().fingerDown(at);
    stage.steps(2);
    names = after;
    rows->Refresh(int(names.size()));
    touch().fingerUp(at);
    stage.seconds(1);
    EXPECT_EQ(pressed, expected) << before << " " << after;
  }
}

TEST_F(RowListTest, UnusedRowsStayHiddenWhenTheListIsShownAgain) {
  rows->Refresh(2);  // the other rows are inactive
  Node* list = stage.find("list");
  SetItemVisible(list, false);
  SetItemVisible(list, true);
  stage.steps(2);
  int activeCount = 0;
  for (auto& row : rows->node().children()) activeCount += row->activeSelf();
  EXPECT_EQ(activeCount, 2);
}

TEST_F(RowListTest, RowsMayDifferInLayoutAndHeightOrShareALine) {
  rows->varied = true;
  rows->gap = {0, 10};
  rows->Show(
      4, [](int i) -> std::string_view { return i % 2 ? "common/Row" : "common/Well"; },
      [](Node& row, int i) {
        row.get<Widget>()->size = {100, 20 + 10 * float(i)};
      });
  const auto y = [&](int i) { return rows->RowAt(i)->position().y; };
  EXPECT_FLOAT_EQ(y(0) - y(1), 35) << "the distance must be half of each height, and the gap";
  EXPECT_FLOAT_EQ(y(2) - y(3), 55);
  rows->varied = false;
  rows->perLine = 2;
  Show(10);
  EXPECT_EQ(y(0), y(1));
  EXPECT_LT(rows->RowAt(0)->position().x, rows->RowAt(1)->position().x);
  EXPECT_LT(y(2), y(0));
}
}  // namespace
