/*
 * Registers the component classes of friends, challenges and mail, and adds their dialogs to
 * `DlgPanelCtr`, each under a name or path. `addSocialTypes()` runs one helper per area and then
 * adds the samples. The links "friends" and "mail" store a callback, so their screens open only
 * when a link is followed.
 */
#include "social/SocialTypes.h"

#include "engine/scene/Scenes.h"
#include "social/SocialSamples.h"
#include "social/friends/ChallengeDlgs.h"
#include "social/friends/Challenges.h"
#include "social/friends/FriendDlgCtr.h"
#include "social/friends/FriendDlgs.h"
#include "social/friends/UIFriendBtn.h"
#include "social/mail/MailBox.h"
#include "social/mail/MailDlgCtr.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

void addFriends() {
  TYPES(types(), UIFriendBtn, FriendItem, FriendChatCtr, FriendDlgCtr, FriendReqItem, FriendReqDlgCtr,
        FriendSearchResultItem, AddFriendDlgCtr, RemoveFriendDlgCtr)
  DlgPanelCtr::Add<FriendDlgCtr>("/menu/Friends");
  DlgPanelCtr::Add<FriendReqDlgCtr>("FriendReqDlg");
  DlgPanelCtr::Add<AddFriendDlgCtr>("AddFriendDlg");
  DlgPanelCtr::Add<RemoveFriendDlgCtr>("RemoveFriendDlg");
  MenuLink::Register("friends", [] { DlgPanelCtr::Open<FriendDlgCtr>(/*duration=*/0.5f); });
}

void addChallenges() {
  TYPES(types(), Challenges, SimpleModeCard, ChallengeFriendDlgCtr, ChallengeByFriendDlgCtr,
        ChallengeFollowUpDlgCtr)
  DlgPanelCtr::Add<ChallengeFriendDlgCtr>("ChallengeFriendDlg");
  // This banner and the next have no menu link: `Challenges` opens them when a friend's message
  // arrives.
  DlgPanelCtr::Add<ChallengeByFriendDlgCtr>("ChallengeByFriendDlg");
  DlgPanelCtr::Add<ChallengeFollowUpDlgCtr>("ChallengeFollowUpDlg");
}

void addMail() {
  TYPES(types(), MailBox, MailItem, AttachItem, GiftItem, MailContentMgr, MailDlgCtr)
  DlgPanelCtr::Add<MailDlgCtr>("MailDlg");
  MenuLink::Register("mail", [] { DlgPanelCtr::Open<MailDlgCtr>(/*duration=*/0.5f); });
}

}  // namespace

void addSocialTypes() {
  addFriends();
  addChallenges();
  addMail();
  // Runs last, when the types and dialogs above are already registered.
  addSocialSamples();
}
