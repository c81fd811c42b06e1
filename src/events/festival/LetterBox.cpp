#include "events/festival/LetterBox.h"

#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/LetterDlgs.h"
#include "ui/host/DlgPanelCtr.h"

void LetterBox::Open() {
  FestivalModule::Get()->OpenLetterBox([](const std::vector<RewardItem1>& rewards) {
    std::vector<int> letters;
    for (const auto& reward : rewards) letters.push_back(reward.Id);
    FestivalModel::Unseal();
    DlgPanelCtr::Open<FestivalGotLettersDlgCtr>(letters);
  });
}
