#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "core/values/Var.h"
#include "events/hamper/HamperGame.h"
#include "proto/hampers.fwd.h"

/// The event centre's hamper: the player gets vouchers for won matches and for likes, and opens a hamper
/// with them.
class HamperModule : public BusinessModule {
 public:
  static constexpr HamperKind kKind{.activity = Var::DAILY_EVENT_ID,
                                    .coinType = Var::ITEM_TYPE_HAMPER_COIN,
                                    .coinName = "vouchers",
                                    .priceName = Var::ACT_TN_OPEN_HAMPERBOX_0_10000,
                                    .imagePrefix = "HamperAtlas:Hamper_",
                                    .priceDialog = "OpenHamperDlg",
                                    .boardDialog = "HamperView",
                                    .hasTutorialHand = true};
  HamperModule();

  void Create(const Args& args) override;
  void Show(const Arg&) override { hamper_.Show(); }

 private:
  void ShowHamper() { hamper_.ShowHamper(); }  ///< pays for a hamper, then shows the board
  void ResponseGetHamper(const std::shared_ptr<const CCGetHamperResponse>& answer) {
    hamper_.ResponseGetHamper(*answer);
  }
  void ResponseHandleHamper(const std::shared_ptr<const CCHandleHamperResponse>& answer) {
    hamper_.ResponseHandleHamper(*answer);
  }
  HamperGame hamper_{kKind};
};
