#include "events/festival/UIFestivalBtn.h"

#include "core/module/ModuleManager.h"
#include "core/util/StrUtil.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/midsummer/MidsummerModule.h"
#include "ui/MenuLink.h"
#include "ui/host/UIMgr2D.h"

namespace {
std::string_view linkedModule;  // module of the festival that the menu link opens; empty: there is no link

std::string_view RunningFestivalModule() {
  const auto* winter = FestivalModule::Get();
  const auto* summer = ModuleManager::Instance().GetModule<MidsummerModule>();
  const int status = winter ? winter->CheckFestivalStatus(false) : -1;
  if (status <= 0 && summer && summer->CanShowFestival()) return ModuleDef::MidsummerModule;
  return status >= 0 ? ModuleDef::FestivalModule : "";
}
}  // namespace

void UIFestivalBtn::UpdateLink() {
  const std::string_view running = RunningFestivalModule();
  if (std::exchange(linkedModule, running) == running) return;
  if (!running.empty())
    MenuLink::Register("festival",
                       [running] { ModuleManager::Instance().SendMessage(running, "Show", std::string()); });
  else
    MenuLink::Remove("festival");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
}

void UIFestivalBtn::Create() {
  for (const int activity : {FestivalModel::kActivity, MidsummerModule::kActivity})
    ActivityState::Of(activity).onChanged.AddListener(*this, [this] { UpdateUi(); });
}

void UIFestivalBtn::UpdateUi() {
  const bool isSummer = linkedModule == ModuleDef::MidsummerModule;
  picture->setSprite(isSummer ? "MeadowAtlas:Coco_ICON" : "MidsummerAtlas:Xmas_stocking_ICON");
  const int activity = isSummer ? MidsummerModule::kActivity : FestivalModel::kActivity;
  const int64_t coins = ActivityState::Of(activity).AmountOf(Var::FESTIVAL_ITEM_TYPE_COIN);
  has->setActive(coins > 0);
  festivalCoinNumLabel->setText(StrUtil::GetNumWithComma(coins));
}
