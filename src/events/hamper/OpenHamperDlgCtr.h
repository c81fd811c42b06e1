#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

class HamperGame;

/// The dialog in which the player buys a hamper. It shows the price and the player's balance. After the
/// payment, the board with the nine prizes opens (`HamperView`).
class OpenHamperDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, basket, cost, owned, open)
  Ref<Node> basket;
  Ref<Label> cost, owned;
  Ref<Button> open;

  void Create() override;
  void ShowIn(HamperGame& game);
  void Refresh() override;

 protected:
  void Init() override;

 private:
  void OnOpenHamper();
  Ref<HamperGame> game_;
  Handle changeListener_;  ///< listens to changes of the hamper's activity
  Tween sway_;             ///< moves the basket
};

/// The rules of the hamper.
class HamperInfoDlgCtr : public DlgPanel {};
