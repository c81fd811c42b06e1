#pragma once
#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/SideBySide.h"
#include "ui/prompts/PromptDlg.h"

/// A text with one button. Its callback is called once.
class TipDlgCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, dsp_UILabel)
  ACTIONS(PromptDlg, OnDone)
  Ref<Label> dsp_UILabel;
  Callback Delegate_OnDone;

  void Show(const std::string& tip);
  void OnDone() { CloseAndRun(Delegate_OnDone); }
};

/// There is no connection: the player can try again, play offline, or give up the match.
class ConnectFailedDlgCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, dsp_UILabel, offLine_Btn, cancle_Btn)
  ACTIONS(PromptDlg, OnTry, OnOffLine, OnCancle)
  Ref<Label> dsp_UILabel;
  Ref<Node> offLine_Btn, cancle_Btn;
  Callback Delegate_OnTry, Delegate_OnOffline, Delegate_OnCancle;

  /// `cancle`: offers to give up the match. False: offers to play offline.
  void Show(const std::string& tip, bool cancle);
  void OnTry() { CloseAndRun(Delegate_OnTry); }
  void OnOffLine() { CloseAndRun(Delegate_OnOffline); }
  void OnCancle() { CloseAndRun(Delegate_OnCancle); }
};

/// News from the server.
class GlobalNoticeDlgCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, title_UILabel, dsp_UILabel, btnLabel)
  ACTIONS(PromptDlg, OnDone)
  Ref<Label> title_UILabel, dsp_UILabel, btnLabel;

  void Show(const std::string& title, const std::string& dsp, const std::string& btnTxt);
  void OnDone();
  bool IOnBackHide() override {
    Close();
    return true;
  }
};

/// Asks whether to close the game, and offers the page with more games. With an advert, the window is higher.
class ExitDlgCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, window, question, buttons, moreGames)
  ACTIONS(PromptDlg, OnOk, OnCancel, OnMoreGame)
  Ref<Widget> window;
  std::vector<Ref<Node>> question;  ///< above the advert
  Ref<SideBySide> buttons;          ///< below the advert
  Ref<Node> moreGames;

  void ShowIn(float duration) override;
  void Update(float dt) override;
  void OnOk();
  void OnCancel();
  void OnMoreGame();
  /// Returns whether the window has space for an advert. This is decided when the dialog opens.
  bool HasAdSpace() const { return hasAdSpace_; }

 private:
  void SetAdSpace(bool hasAdSpace);  ///< resizes the window
  bool hasAdSpace_ = false;
};

/// Asks whether to leave the match. An offline match is paused meanwhile.
class LeaveDlgCtr : public PromptDlg {
 public:
  FIELDS(PromptDlg, dsp_UILabel)
  ACTIONS(PromptDlg, OnLeave, OnCancle)
  Ref<Label> dsp_UILabel;

  void ShowIn(float duration) override;
  void OnLeave();
  void OnCancle();
  void Disable() override;

 private:
  bool paused_ = false;
};
