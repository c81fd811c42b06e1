#include "events/festival/UIFestivalBtn.h"

#include "core/module/ModuleManager.h"
#include "core/util/StrUtil.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/midsummer/MidsummerModule.h"
#include "ui/MenuLink.h"
#include "ui/host/UIMgr2D.h"

namespace {
std::string_view linkedModule;  // module that the screen "festival" belongs to; empty: not registered

/// Returns the module of the festival that the menu must show; empty: none.
std::string_view CurrentFestivalModule() {
  const auto* winter = FestivalModule::Get();
  const auto* summer = ModuleManager::Instance().GetModule<MidsummerModule>();
  if (winter && winter->IsFestivalAvailable()) return ModuleDef::FestivalModule;
  if (summer && summer->CanShowFestival()) return ModuleDef::MidsummerModule;
  // The winter festival's page stays in the menu while the player can still exchange the collected letters
  // of the alphabet for prizes.
  return winter && winter->CanExchangePrize() ? ModuleDef::FestivalModule : "";
}
}  // namespace

void UIFestivalBtn::UpdateMenuLink() {
  const std::string_view current = CurrentFestivalModule();
  if (std::exchange(linkedModule, current) == current) return;
  if (!current.empty())
    MenuLink::Register("festival",
                       [current] { ModuleManager::Instance().SendMessage(current, "Show", std::string()); });
  else
    MenuLink::Remove("festival");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
}

void UIFestivalBtn::Create() {
  for (const int activity : {FestivalModel::kActivity, MidsummerModule::kActivity})
    ActivityState::Of(activity).onChanged.AddListener(*this, [this] { UpdateUi(); });
}

void UIFestivalBtn::Update(float dt) {
  if ((secondsSinceCheck_ += dt) < 1) return;
  secondsSinceCheck_ = 0;
  UpdateMenuLink();
  UpdateUi();  // the button may now belong to the other festival
}

void UIFestivalBtn::UpdateUi() {
  const bool isSummer = linkedModule == ModuleDef::MidsummerModule;
  // MidsummerAtlas belongs to the winter festival, in spite of its name.
  picture->setSprite(isSummer ? "MeadowAtlas:Coco_ICON" : "MidsummerAtlas:Xmas_stocking_ICON");
  const int activity = isSummer ? MidsummerModule::kActivity : FestivalModel::kActivity;
  const int64_t coins = ActivityState::Of(activity).AmountOf(Var::FESTIVAL_ITEM_TYPE_COIN);
  has->setActive(coins > 0);
  festivalCoinNumLabel->setText(StrUtil::GetNumWithComma(coins));
}
