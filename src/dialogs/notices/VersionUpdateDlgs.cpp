/*
 * Offers an update with its gift, or shows a downloaded picture about an update or about news.
 * Both dialogs adapt their buttons to whether the update is forced and whether the platform has an
 * update page. The update page is opened through `callBack_HideOver`, which is set before
 * `OnClose`.
 */
#include "dialogs/notices/VersionUpdateDlgs.h"

#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/downloads/AssetFileInfo.h"
#include "data/downloads/VersionMgr.h"
#include "engine/scene/Resources.h"
#include "platform/Platform.h"

void VersionUpdateDlgCtr::ShowIn(float) {
  if (M_IsVisible()) return;  // already opened, for example after the login
  Open(/*keepsLightOn=*/true);
  const bool isForced = VersionMgr::IS_FORCE_UPDATE;
  text->setText(isForced ? Dsp::VERSION_UPDATE_FORCE_DSP : Dsp::VERSION_UPDATE_DSP);
  thing->UpdateUI({Var::VERSION_UPDATE_BONUS_TYPE, 0, Var::VERSION_UPDATE_BONUS_NUM});
  RevealRewards({thing.get()});
  // Without an update page there is nothing to postpone, so a single centred "OK" remains, even
  // for an optional update.
  const bool hasUpdatePage = Platform::HasPage(Platform::Page::Update), isChoice = hasUpdatePage && !isForced;
  later->node().setActive(isChoice);
  ok->node().setX(isChoice ? 100 : 0);
  ok->node().find("caption")->get<Label>()->setText(hasUpdatePage ? "Update" : "OK");
}

void VersionUpdateDlgCtr::OnDone() {
  if (Platform::HasPage(Platform::Page::Update)) callBack_HideOver = [] { Platform::UpdateVersion(); };
  OnClose();
}

bool VersionUpdateRomoteDlgCtr::IsMainTexAvailable() {
  constexpr const char *kName = "Update_Info", *kSprite = "Update_Info:Update_Info";
  // The package is opened only if the atlas isn't loaded yet. If that fails, the result is false
  // and `ShowIn` doesn't open the dialog.
  if (!atlases().find(kSprite).sprite)
    if (const auto package = TextureFileInfo({kName}).Open())
      if (auto atlas = package->atlas(kName)) atlases().add(std::move(atlas));
  return atlases().find(kSprite).sprite != nullptr;
}

void VersionUpdateRomoteDlgCtr::ShowIn(bool isGotoUpdate, float duration) {
  if (M_IsVisible() || !IsMainTexAvailable()) return;
  DlgPanel::ShowIn(duration);
  // News ignores the force flag, so it can always be closed.
  const bool isForced = isGotoUpdate && VersionMgr::IS_FORCE_UPDATE;
  title->setText(isGotoUpdate ? "NEW UPDATE" : "NEW FEATURES");
  const bool hasUpdatePage = isGotoUpdate && Platform::HasPage(Platform::Page::Update);
  SetItemVisible(ok, !hasUpdatePage);
  SetItemVisible(update, hasUpdatePage);
  SetItemVisible(later, hasUpdatePage && !isForced);
  SetItemVisible(force, isForced);
  SetItemVisible(closeBtn, !isForced);
  update->setX(isForced ? 0 : 100);
}

void VersionUpdateRomoteDlgCtr::OnUpdateVersion() {
  callBack_HideOver = [] { Platform::UpdateVersion(); };
  OnClose();
}
