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
const AssetData& Own() { return GameData::Instance().assetData; }
const char* Card(bool chosen) { return chosen ? "kit:row_own" : "kit:row"; }
constexpr int kDefault = 0;  // the default avatar, which the Facebook picture replaces
}  // namespace

void AvatarIconItem::UpdateUI(const AvatarIconData& data) {
  const bool worn = Self().avatar_id == data.m_Id, has = Own().IsOwnAvatar(data.m_Id);
  card->setSprite(Card(worn));
  avatar->UpdateUi(Self().id, Self().faceBookId, data.m_Id, 0,
                   data.m_Id == kDefault && Self().other_data.linkFacebookState);
  avatar->SetEnabled(true, false);
  // A tap on the avatar must not buy it by accident. So an avatar that the player doesn't have reacts only on
  // its price.
  node().get<Widget>()->touch = has;
  buy->setActive(!has);
  owned->setActive(has && !worn);
  chosen->setActive(worn);
  priceIcon->setSprite(SpriteName::Money(data.m_PriceType));
  price->setText(StrUtil::GetNumWithComma(data.m_Price));
}

void AvatarFrameItem::UpdateUI(const AvatarFrameData& data) {
  const bool worn = Self().AvatarFrameId == data.m_Id, has = Own().IsOwnAvatarFrame(data.m_Id);
  card->setSprite(Card(worn));
  AvatarCtr::SetFace(*face, Self().avatar_id);
  face->color = has ? Color{1, 1, 1, 1} : Color{0.47f, 0.5f, 0.69f, 1};
  frame->setSprite("icons:" + std::string(SpriteName::AVATAR_FRAME_ICON) + std::to_string(data.m_Id));
  lock->setActive(!has);
  owned->setActive(has && !worn);
  chosen->setActive(worn);
  how->setText(has ? "" : StrUtil::Fill(data.m_Des, "\\n", "\n"));
}

void AvatarIconItemDlgCtr::Create() {
  DlgPanel::Create();
  tabs->onTab.connect(*this, [this](int tab) {
    if (tab == 0)
      list->Show(AvatarIconData::Datas().size(), "Brenn/_Avatar/AvatarIconItem", [](Node& row, int index) {
        row.get<AvatarIconItem>()->UpdateUI(*AvatarIconData::Datas().At(index));
      });
    else
      list->Show(AvatarFrameData::Datas().size(), "Brenn/_Avatar/AvatarFrameItem", [](Node& row, int index) {
        row.get<AvatarFrameItem>()->UpdateUI(*AvatarFrameData::Datas().At(index));
      });
  });
  list->onButton = [this](int index, std::string_view) {
    tabs->Current() == 0 ? OnChoose(AvatarIconData::Datas().At(index)->m_Id)
                         : OnSelect(AvatarFrameData::Datas().At(index)->m_Id);
  };
}

void AvatarIconItemDlgCtr::Init() {
  tabs->Open();
  ShowMirror();
}

void AvatarIconItemDlgCtr::Refresh() {
  list->Refresh(tabs->Current() == 0 ? AvatarIconData::Datas().size() : AvatarFrameData::Datas().size());
  ShowMirror();
}

void AvatarIconItemDlgCtr::ShowMirror() {
  mirror->UpdateUi(Self());
  mirror->SetEnabled(true, false);
  nameLabel->setText(Self().name);
  const auto* face = AvatarIconData::GetAvatarIconDataById(Self().avatar_id);
  const auto* around = AvatarFrameData::GetDataById(Self().AvatarFrameId);
  picture->setText(face ? face->m_name : "");
  frame->setText(around ? around->m_name + " frame" : "");
}

void AvatarIconItemDlgCtr::OnChoose(int id) {
  const AvatarIconData& data = *AvatarIconData::GetAvatarIconDataById(id);
  if (Own().IsOwnAvatar(id)) {
    if (Self().avatar_id == id) return;
    Self().avatar_id = id;
    DealMgr::Instance().ChangeAvatarIcon(id);
    UIMgr2D::Instance().UpdateUI_Out();
  } else if (DealMgr::Instance().CheckCanBuy(data.m_PriceType, data.m_Price)) {
    DealMgr::Instance().BuyAvatarIcon(id);
  } else {
    Flurry::LogStoreOpened(Flurry::CHARGESOURCE_OTHER);
  }
}

void AvatarIconItemDlgCtr::OnSelect(int id) {
  if (!Own().IsOwnAvatarFrame(id) || Self().AvatarFrameId == id) return;
  Self().AvatarFrameId = id;
  DealMgr::Instance().ChangeAvatarFrame(id);
  UIMgr2D::Instance().UpdateUI_Out();
}
