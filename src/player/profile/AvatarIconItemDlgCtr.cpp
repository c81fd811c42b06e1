/*
 * Shows the avatars and the avatar frames in two tabs of one dialog, and applies what the player
 * taps. The rows and the preview keep no choice of their own: they read the player's record each
 * time they are filled. A tap arrives as a row index, which the current tab's table turns into an
 * id. Choosing an owned item changes the record first, then tells `DealMgr`, then updates the UI.
 * Only avatars can be bought here.
 */
#include "player/profile/AvatarIconItemDlgCtr.h"

#include "analytics/Flurry.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/AvatarFrameData.h"
#include "data/tables/items/AvatarIconData.h"
#include "net/DealMgr.h"
#include "ui/SpriteName.h"
#include "ui/host/UIMgr2D.h"

namespace {
PlayerData& Self() { return GameData::Instance().playerData; }
const AssetData& OwnAssets() { return GameData::Instance().assetData; }
const char* RowSprite(bool chosen) { return chosen ? "kit:row_own" : "kit:row"; }
constexpr int kAvatarsTab = 0;     // the other tab contains the frames
constexpr int kDefaultAvatar = 0;  // id of the avatar that the Facebook image replaces
}  // namespace

void AvatarIconItem::UpdateUI(const AvatarIconData& data) {
  const bool isInUse = Self().avatar_id == data.m_Id, isOwned = OwnAssets().IsOwnAvatar(data.m_Id);
  card->setSprite(RowSprite(isInUse));
  // The Facebook flag is true only in the row of avatar 0, and only while the account is linked.
  // The other rows pass false, because the Facebook image replaces that avatar alone.
  avatar->UpdateUi(Self().id, Self().faceBookId, data.m_Id, /*frameId=*/0,
                   data.m_Id == kDefaultAvatar && Self().other_data.linkFacebookState);
  avatar->SetEnabled(true, /*clickEnabled=*/false);
  // A tap on the avatar must not buy it by accident. So an avatar that the player doesn't have reacts only to
  // a tap on its price.
  node().get<Widget>()->touch = isOwned;
  buy->setActive(!isOwned);
  owned->setActive(isOwned && !isInUse);
  chosen->setActive(isInUse);
  priceIcon->setSprite(SpriteName::CurrencyIcon(data.m_PriceType));
  price->setText(StrUtil::GetNumWithComma(data.m_Price));
}

void AvatarFrameItem::UpdateUI(const AvatarFrameData& data) {
  const bool isInUse = Self().AvatarFrameId == data.m_Id, isOwned = OwnAssets().IsOwnAvatarFrame(data.m_Id);
  card->setSprite(RowSprite(isInUse));
  AvatarCtr::SetAvatarImage(*face, Self().avatar_id);
  // A locked frame shows the player's avatar darkened. White leaves the image's colors unchanged.
  face->color = isOwned ? Color{1, 1, 1, 1} : Color{0.47f, 0.5f, 0.69f, 1};
  frame->setSprite("icons:" + std::string(SpriteName::AVATAR_FRAME_ICON) + std::to_string(data.m_Id));
  lock->setActive(!isOwned);
  owned->setActive(isOwned && !isInUse);
  chosen->setActive(isInUse);
  how->setText(isOwned ? ""
                       : StrUtil::Replace(data.m_Des, "\\n", "\n"));  // the table writes line breaks as \n
}

void AvatarIconItemDlgCtr::Create() {
  DlgPanel::Create();
  // This handler is what fills the list, so it must be connected before `Init` opens the tabs. The
  // index of a row is its position in the table, not the id of the avatar or frame.
  tabs->onTab.connect(*this, [this](int tab) {
    if (tab == kAvatarsTab)
      list->Show(AvatarIconData::Datas().size(), "Brenn/_Avatar/AvatarIconItem", [](Node& row, int index) {
        row.get<AvatarIconItem>()->UpdateUI(*AvatarIconData::Datas().At(index));
      });
    else
      list->Show(AvatarFrameData::Datas().size(), "Brenn/_Avatar/AvatarFrameItem", [](Node& row, int index) {
        row.get<AvatarFrameItem>()->UpdateUI(*AvatarFrameData::Datas().At(index));
      });
  });
  // The name of the button is ignored: a tap on the price and a tap on the row lead to the same
  // method, which decides by ownership what happens.
  list->onButton = [this](int index, std::string_view) {
    tabs->Current() == kAvatarsTab ? OnChoose(AvatarIconData::Datas().At(index)->m_Id)
                                   : OnSelect(AvatarFrameData::Datas().At(index)->m_Id);
  };
}

void AvatarIconItemDlgCtr::Init() {
  tabs->Open();
  ShowPreview();
}

void AvatarIconItemDlgCtr::Refresh() {
  // The row count must come from the same table as the open tab's rows, because they look up their
  // data by index.
  list->Refresh(tabs->Current() == kAvatarsTab ? AvatarIconData::Datas().size()
                                               : AvatarFrameData::Datas().size());
  ShowPreview();
}

void AvatarIconItemDlgCtr::ShowPreview() {
  mirror->UpdateUi(Self());
  mirror->SetEnabled(true, /*clickEnabled=*/false);
  nameLabel->setText(Self().name);
  // Either lookup can return null for an id that the table doesn't contain. The label then stays
  // empty.
  const auto* face = AvatarIconData::GetAvatarIconDataById(Self().avatar_id);
  const auto* frameData = AvatarFrameData::GetDataById(Self().AvatarFrameId);
  picture->setText(face ? face->m_name : "");
  frame->setText(frameData ? frameData->m_name + " frame" : "");
}

// The id must exist in the avatar table, as it does when it comes from a row.
void AvatarIconItemDlgCtr::OnChoose(int id) {
  const AvatarIconData& data = *AvatarIconData::GetAvatarIconDataById(id);
  if (OwnAssets().IsOwnAvatar(id)) {
    if (Self().avatar_id == id) return;
    // The record changes without waiting for an answer, so whatever is redrawn from here on
    // already reads the new avatar.
    Self().avatar_id = id;
    DealMgr::Instance().ChangeAvatarIcon(id);
    UIMgr2D::Instance().UpdateUI_Out();
  } else if (DealMgr::Instance().CheckCanBuy(data.m_PriceType, data.m_Price)) {
    DealMgr::Instance().BuyAvatarIcon(id);
  } else {
    Flurry::LogStoreOpened(Flurry::CHARGESOURCE_OTHER);  // `CheckCanBuy` has opened the store
  }
}

void AvatarIconItemDlgCtr::OnSelect(int id) {
  // A tap on a locked frame does nothing, and a tap on the frame in use sends no needless request.
  if (!OwnAssets().IsOwnAvatarFrame(id) || Self().AvatarFrameId == id) return;
  Self().AvatarFrameId = id;
  DealMgr::Instance().ChangeAvatarFrame(id);
  UIMgr2D::Instance().UpdateUI_Out();
}
