#pragma once
#include "player/profile/ProfileBody.h"
#include "ui/panel/SlideScreen.h"

/// This player's profile page. Avatar, name and country have buttons to change them.
class PlayerInfGroupCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, body, cues, avatars, camera, rename, changeCountryBtn, changeCountrySuccess, credit,
         creditNum)
  Ref<ProfileBody> body;
  Ref<Label> cues, avatars;  ///< how many of all cues and avatars the player has
  Ref<Button> camera;        ///< changes the avatar
  Ref<Button> rename, changeCountryBtn;
  Ref<Button> credit;  ///< opens the explanation of the credit
  Ref<Label> creditNum;
  Ref<Node> changeCountrySuccess;  ///< a check mark instead of the button

  void Create() override;
  void Refresh() override;
  void ShowChangeCountrySuccess();

 protected:
  void Init() override;

 private:
  void OnChangeIcon();
};
