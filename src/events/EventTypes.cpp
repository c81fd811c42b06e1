#include "events/EventTypes.h"

#include "engine/scene/Scenes.h"
#include "events/EventSamples.h"
#include "events/hamper/HamperView.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "ui/host/DlgPanelCtr.h"

void AddFestivals();  // festival/FestivalTypes.cpp

void addEventTypes() {
  TYPES(types(), HamperCard, HamperView, OpenHamperDlgCtr, HamperInfoDlgCtr)
  DlgPanelCtr::Add<OpenHamperDlgCtr>("/events/OpenHamperDlg");
  DlgPanelCtr::Add<HamperInfoDlgCtr>("/events/HamperInfoDlg");
  DlgPanelCtr::Add<HamperView>("/events/HamperView");
  AddFestivals();
  addEventSamples();
}
