#pragma once
#include "player/profile/ProfileBody.h"
#include "ui/panel/SlideScreen.h"

/// The own profile: what one has become, and what may be changed, each beside the thing itself.
class PlayerInfGroupCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, body, cues, avatars, camera, rename, changeCountryBtn, changeCountrySuccess, credit,
         creditNum)
  Ref<ProfileBody> body;
  Ref<Label> cues, avatars;  ///< how many of them all
  Ref<Button> camera, rename, changeCountryBtn;
  Ref<Button> credit;  ///< explains it
  Ref<Label> creditNum;
  Ref<Node> changeCountrySuccess;  ///< a tick in the button's place

  void Create() override;
  void Refresh() override;
  void ShowChangeCountrySuccess();

 protected:
  void Init() override;

 private:
  void OnChangeIcon();
};
