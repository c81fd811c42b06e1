#pragma once
#include <memory>

#include "core/module/BusinessModule.h"
#include "proto/account.fwd.h"

/// The player's credit: opponents raise it by likes and lower it by reports.
class CreditModule : public BusinessModule {
 public:
  static constexpr int TYPE_REPORT = 0, TYPE_LIKE = 1;
  static constexpr int CHEATING = 0, OTHER = 1;  ///< the reasons for a report

  CreditModule();
  void Create(const Args& args) override;

  int Credit() const { return credit_; }
  /// Returns the player's credit as "Bad", "Normal", "Good" or "Excellent"; "Bad" if there is no module.
  static const char* GetCreditLevel();
  static const char* LevelOf(int credit);

  void Like(const std::string& oppoId);
  /// `subType`: the reason, CHEATING or OTHER. `dsp`: a text that explains the report.
  void Report(const std::string& oppoId, int subType, const std::string& dsp);

  /// Shows the credit bar on the result screen.
  void Show(const Arg& arg) override;
  /// Hides the credit bar. The message "Hide" may contain a text, which isn't used.
  void Hide(std::string_view);

 private:
  void GetCreditResponse(const std::shared_ptr<const CCGetCreditResponse>& answer);
  void EvaluatedByOthers(const std::shared_ptr<const CCEvaluatePlayerResponse>& answer);
  void GetWinResponse(int credit) { credit_ = credit; }  ///< the result of a match contains the new credit
  int credit_ = 0;
};
