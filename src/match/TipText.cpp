/*
 * Finds a tip's row by its id in a constant table, then returns either the row's wording for the
 * player at this device or its general text with the name filled in.
 */
#include "match/TipText.h"

#include <algorithm>

#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "pool/VSRule.h"

using pool::VSRule;

std::string TipText(int tipId, std::string_view playerName) {
  static constexpr struct {
    int id;
    // A row with only two values leaves `self` null, since members without an initializer are
    // zeroed.
    const char *text, *self;  // `self`: another text for the player at this device, or null
  } tips[] = {{VSRule::TIP_FREEBALL, Dsp::PLAY_FREEBALL, Dsp::PLAY_FREEBALL_SELF},
              {VSRule::TIP_BREAKING, Dsp::PLAY_BREAKING, Dsp::SELF_BREAKING},
              {VSRule::TIP_BREAKING_ILLEGEN, Dsp::BREAKING_ILLEGAL},
              {VSRule::TIP_BREAKING_RESTART, Dsp::BREAKING_RESTART},
              {VSRule::TIP_FOUL_BADHIT_STRIP, Dsp::PLAY_FOUL_BADHIT_STRIP},
              {VSRule::TIP_FOUL_BADHIT_SLOID, Dsp::PLAY_FOUL_BADHIT_SOLID},
              {VSRule::TIP_FOUL_CUE_POT, Dsp::PLAY_FOUL_CUE_POT},
              {VSRule::TIP_FOUL_CUE_NOHIT, Dsp::PLAY_FOUL_CUE_NO_HIT},
              {VSRule::TIP_FOUL_BADSTROCKE, Dsp::PLAY_FOUL_BADSTROCK},
              {VSRule::TIP_FOUL_TIMEOVER, Dsp::PLAY_FOUL_TIMEOUT},
              {VSRule::TIP_TURN, Dsp::PLAY_TURN, Dsp::SELF_TURN},
              {VSRule::TIP_GIVEUP_STRICK, Dsp::GIVEUP_STRICK, Dsp::GIVEUP_STRICK_SELF},
              {VSRule::TIP_PUSHOUT, Dsp::PUSH_OUT}};
  const auto* tip = std::find_if(std::begin(tips), std::end(tips), [&](auto& t) { return t.id == tipId; });
  if (tip == std::end(tips)) return {};
  // Compares the characters, not the pointers. TIP_FOUL_CUE_POT has no `self`, so even for
  // PLAY_SELF it goes on to the general text, with PLAY_SELF as the name.
  if (tip->self && playerName == Dsp::PLAY_SELF) return tip->self;
  return StrUtil::Replace(tip->text, Dsp::PLAYER_REPLACE, playerName);
}
