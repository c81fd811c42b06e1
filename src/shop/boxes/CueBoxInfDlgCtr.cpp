/*
 * Fills a dialog about one kind of box from its `BoxData` record. `ShowIn` stores the id before it
 * calls the inherited `ShowIn`, because `Init` reads it.
 */
#include "shop/boxes/CueBoxInfDlgCtr.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/tables/items/BoxData.h"

void CueBoxInfDlgCtr::Create() {
  DlgPanel::Create();
  ok->onClick.connect(*this, [this] { OnClose(); });
}

void CueBoxInfDlgCtr::ShowIn(int boxId, float duration) {
  boxId_ = boxId;
  ShowIn(duration);
}

void CueBoxInfDlgCtr::Init() {
  // `boxId_` must be in the box table. `CueBoxItem` hides itself for an id without a record.
  const BoxData& box = *BoxData::GetBoxDataById(boxId_);
  title->setText(box.m_Name);
  text->setText(Dsp::CUEBOX_DSP);
  chips->setText(
      StrUtil::Replace(Dsp::CUEBOX_MAX_CHIP, Dsp::REPLASE_NUM, StrUtil::GetNumWithComma(box.m_MaxChips)));
  spin->setText(StrUtil::Replace(Dsp::CUEBOX_PROB_SPIN, Dsp::REPLASE_NUM, std::to_string(box.m_SpinProb)) +
                " free spin");
  // Box 1 uses the sprites from "cues:fragment1_icon0" to "cues:fragment1_icon3".
  for (size_t i = 0; i < fragments.size(); ++i)
    fragments[i]->setSprite(fmt::format("cues:fragment{}_icon{}", boxId_, i));
}
