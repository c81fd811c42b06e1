#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

class HamperGame;

/// The entry of a hamper: the player's balance, the price of a hamper, and OPEN.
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
  Handle changeListener_;
  Tween sway_;
};

/// The rules of the hamper.
class HamperInfoDlgCtr : public DlgPanel {};
