#include <gtest/gtest.h>

#include "engine/play/Stage.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "ui/UiCoreTypes.h"
#include "ui/list/UIBetterGrid.h"

namespace {
/// Ten rows of 50 in a view of 100.
class ListTest : public testing::Test {
 protected:
  ListTest() {
    if (!types().find("UIBetterGrid")) addUiTypes();
    stage.load(R"({ "name": "list", "size": [200, 100], "children": [
      { "name": "view", "panel": { "clip": true, "clipTo": ".." }, "scroll": { "vertical": true }, "children": [
        { "name": "rows", "components": [{ "type": "UIBetterGrid", "cell": [0, 50], "atStart": true }] }] }] })");
    grid = stage.find("rows")->get<UIBetterGrid>();
    for (char name = 'j'; name >= 'a'; --name)
      instantiateText(std::string(R"({ "name": ")") + name +
                          R"(", "size": [200, 50], "touch": true, "components": [{ "type": "DragScroll" }],
                          "children": [{ "name": "mark", "active": false }] })",
                      &grid->node());
    grid->SortAlphabetically();
    stage.steps(3);
  }
  std::string on() const {
    std::string names;
    for (auto& row : grid->node().children())
      if (row->activeSelf()) names = row->name() + names;
    return names;
  }
  Stage stage;
  UIBetterGrid* grid;
};

TEST_F(ListTest, OnlyRowsNearTheViewAreOn) {
  EXPECT_EQ(on(), "abc");
  stage.tap("a");
  grid->ScrollToBottom(true);
  stage.steps(3);
  EXPECT_EQ(on(), "hij") << "the list is as long as if all were on";
  EXPECT_FALSE(stage.find("rows")->find("j/mark")->activeSelf()) << "what a row hides stays hidden";
}

TEST_F(ListTest, TheRowUnderTheFingerStaysWhileItMovesTheList) {
  ASSERT_TRUE(stage.drag("a", {0, 300}, 0.4f));
  stage.seconds(3);
  EXPECT_EQ(on().find('a'), std::string::npos);
  EXPECT_EQ(stage.find("view")->get<ScrollView>()->restrictWithin(true), false);
}
}  // namespace
