#pragma once
#include "engine/ui/Controls.h"
#include "menu/BarsPanel.h"
#include "menu/CardStrip.h"

struct VsModeData;

/// A strip of mode cards, made from one template.
class VsGroupDragCtr : public CardStrip {
 public:
  void Start() override {}  // laid out by the first show
  /// `count` cards with ids from `firstId`.
  void Make(int count, int firstId, int type);
  void Show(int position) { CardStrip::Show(position, 8); }
};

/// One room: its emblem, rule, fee, prize, and how busy it is.
class VsModeCardBtn : public ScrollItem {
 public:
  FIELDS(ScrollItem, light_UISprite, card_UISprite, logo_UISprite, name_UILabel, rule_UILabel,
         entryFee_UILabel, prize_UILabel, fixedPrize, allIn, noGuidelines_UISprite, view3d_UISprite,
         state_UISprites)
  ACTIONS(ScrollItem, OnShowInfo)

  Ref<Node> light_UISprite;
  Ref<Sprite> card_UISprite, logo_UISprite;
  Ref<Label> name_UILabel, rule_UILabel, entryFee_UILabel, prize_UILabel;
  Ref<Node> fixedPrize, allIn;  ///< the amount with its signs; an all-in room says it in words
  Ref<Node> noGuidelines_UISprite, view3d_UISprite;
  std::vector<Ref<Sprite>> state_UISprites;

  int type = 0;  ///< 0 8-ball, 1 tournament, 2 9-ball
  Ref<VsGroupDragCtr> vsGroupDragCtr;

  void Update(float dt) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void OnClick() override;
  void _Reset() override;
  void OnShowInfo();
  /// A new player is to touch it: it rises above the veil, and a hand points at its PLAY.
  void PointAt(bool on);

 private:
  bool IsSelectedSelf() const;
  bool ComesToTheMiddle();  ///< unless it stands there already
  float risen_ = 0;         // 0 to 1
};

/// A room's rule in a few words.
const char* RuleOf(const VsModeData& mode);

/// How many bars say that a room with so many players is busy.
int BusyBars(int64_t players);

/// The rooms of one kind of match.
class ModesCtr : public BarsPanel {
 public:
  FIELDS(BarsPanel, vsGroupDragCtr, count, firstId, mode)
  Ref<VsGroupDragCtr> vsGroupDragCtr;
  int count = 0, firstId = 0;
  int mode = 0;  ///< 0 8-ball, 1 tournament, 2 9-ball
  void Init() { vsGroupDragCtr->Make(count, firstId, mode); }

 protected:
  void Fill() override;
};

/// Against whom, on one device?
class OfflineModesCtr : public BarsPanel {
 public:
  FIELDS(BarsPanel, games)
  ACTIONS(BarsPanel, OnWithPlayer, OnWithAI)
  std::vector<Ref<Label>> games;  ///< on each card: which game it is about

  void OnWithPlayer();
  void OnWithAI();

 protected:
  void Fill() override;
};
