/*
 * Checks that a coin task with an unknown id is shown as a row whose button has no effect, while
 * the button of a known task does act.
 */
#include "data/GameData.h"
#include "events/EventScreens.h"
#include "events/festival/CoinTaskList.h"
#include "events/festival/FestivalModel.h"

namespace {
TEST_F(EventScreens, TheButtonOfAnUnknownTaskDoesNothing) {
  constexpr int kKnownTask = 122, kUnknownTask = 199;
  constexpr int kUnknownRow = 0, kKnownRow = 1;
  // Both rows are copies of the same record and differ only in the id, so nothing else can explain
  // a different result.
  std::vector<ActivityContentData> rows(2, *ActivityContentData::GetDataById(kKnownTask));
  rows[kUnknownRow].m_Id = kUnknownTask;
  ActivityContentData::Datas().Replace(rows);
  stage.load(
      R"({ "name": "tasks", "size": [300, 200], "components": [{ "type": "CoinTaskList", "activity": 5, "rows": "view/rows",
                  "row": "Brenn/_Festival/FestivalGetCoinLimitItem" }], "children": [
      { "name": "view", "panel": { "clip": true, "clipTo": ".." }, "scroll": { "vertical": true }, "children": [
        { "name": "rows", "components": [{ "type": "RowList" }] }] }] })");
  auto* tasks = stage.find("tasks")->get<CoinTaskList>();
  tasks->Show();
  EXPECT_NO_THROW(tasks->rows->onButton(kUnknownRow, ""));
  // The button of a known task hides the menu. That fails here, because there is no menu.
  EXPECT_ANY_THROW(tasks->rows->onButton(kKnownRow, ""));
  GameData::Restart();
}
}  // namespace
