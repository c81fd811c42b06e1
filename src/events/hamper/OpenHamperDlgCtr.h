#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

class HamperGame;

/// The entry of a hamper: what the player has, what a hamper costs, and OPEN.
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
  Handle changes_;
  Tween sway_;
};

/// The rules of the hamper.
class HamperInfoDlgCtr : public DlgPanel {};
