/*
 * Explains either a cue's energy or its bonuses, on two pages that share one dialog. The longer
 * `ShowIn` stores the type and the cue's id before it calls the inherited one, and `Init` turns
 * them into texts. `Init` fills both pages each time and activates the one that fits the type.
 */
#include "shop/cues/CueInfoDlgCtr.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/tables/items/CueData.h"

void CueInfoDlgCtr::Create() {
  DlgPanel::Create();
  ok->onClick.connect(*this, [this] { OnClose(); });
}

void CueInfoDlgCtr::ShowIn(float duration, int type, const CueData& cue) {
  type_ = type;
  // Only the id is kept, so `Init` looks the cue up again and needs no reference that outlives
  // this call.
  cueId_ = cue.m_Id;
  ShowIn(duration);
}

void CueInfoDlgCtr::Init() {
  const CueData& cue = *CueData::GetCueDataById(cueId_);
  title->setText(cue.m_name);
  content0->setActive(type_ == kEnergy);
  content1->setActive(type_ == kProperties);
  const auto setLine = [](Node& page, size_t line, const std::string& text) {
    page.find(fmt::format("line{}/text", line))->get<Label>()->setText(text);
  };
  // Only the first two texts contain a number: the percentages of the bonuses.
  for (size_t i = 0; i < Dsp::CUE_INFO_PROPERTY_DSP.size(); ++i)
    setLine(*content1, i,
            StrUtil::Replace(Dsp::CUE_INFO_PROPERTY_DSP[i], Dsp::REPLASE_NUM,
                             std::to_string(i == 0 ? cue.m_CoinBack : cue.m_ExpAdd)));
  setLine(*content0, 0,
          cue.IsPermanent() ? "This cue never runs out of energy."
                            : fmt::format(fmt::runtime(Dsp::CUE_INFO_ENERGY), cue.m_Durability));
  for (size_t i = 0; i < Dsp::CUE_INFO_CHARGE_DSP.size(); ++i)
    setLine(*content0, i + 1, Dsp::CUE_INFO_CHARGE_DSP[i]);
  charge->setText(StrUtil::GetNumWithComma(cue.IsPermanent() ? 0 : cue.m_Charge));
}
