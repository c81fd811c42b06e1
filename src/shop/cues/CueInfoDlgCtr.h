#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

struct CueData;

/// Explains a cue's bonuses and values, or how its energy works.
class CueInfoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, ok, title, content0, content1, charge)
  Ref<Button> ok;
  Ref<Label> title, charge;
  Ref<Node> content0, content1;  ///< energy; bonuses and values

  static constexpr int kEnergy = 0, kProperties = 1;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int type, const CueData& cue);  ///< `type`: kEnergy or kProperties
  void Create() override;

 protected:
  void Init() override;

 private:
  int type_ = kProperties, cueId_ = 0;
};
