#pragma once
#include "engine/ui/Controls.h"
#include "menu/BarsPanel.h"
#include "menu/CardStrip.h"

struct VsModeData;

/// The kinds of rooms for online matches, as in the layouts' field `mode`.
enum RoomKind { k8BallRooms = 0, kTournamentRooms = 1, k9BallRooms = 2 };

/// A strip with the cards of rooms.
class VsGroupDragCtr : public CardStrip {
 public:
  static constexpr float kSpringStrength = 8;

  void Start() override {}  // the first `Show` arranges the cards
  /// Creates `count` cards with ids from `firstId`. `type`: RoomKind.
  void CreateCards(int count, int firstId, int type);
  void Show(int position) { CardStrip::Show(position, kSpringStrength); }
};

/// The card of a room: its emblem, rule, entry fee and prize, and how busy it is.
class VsModeCardBtn : public ScrollItem {
 public:
  FIELDS(ScrollItem, light_UISprite, card_UISprite, logo_UISprite, name_UILabel, rule_UILabel,
         entryFee_UILabel, prize_UILabel, fixedPrize, allIn, noGuidelines_UISprite, view3d_UISprite,
         state_UISprites)
  ACTIONS(ScrollItem, OnShowInfo)

  Ref<Node> light_UISprite;  ///< shown while pressed
  Ref<Sprite> card_UISprite, logo_UISprite;
  Ref<Label> name_UILabel, rule_UILabel, entryFee_UILabel, prize_UILabel;
  Ref<Node> fixedPrize, allIn;  ///< the prize, or for an all-in room a text about its fee
  Ref<Node> noGuidelines_UISprite, view3d_UISprite;
  std::vector<Ref<Sprite>> state_UISprites;  ///< bars that show how busy the room is

  int type = 0;  ///< RoomKind
  Ref<VsGroupDragCtr> vsGroupDragCtr;

  void Update(float dt) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void OnClick() override;
  void _Reset() override;
  void OnShowInfo();
  /// For the tutorial: lifts the card above the dark veil and shows a hand that points at its PLAY button.
  void SetHighlighted(bool on);

 private:
  bool IsSelectedSelf() const;
  bool MoveToMiddle();  ///< returns false if the card is there already
  float lift_ = 0;      // progress of the highlighting, 0 to 1
};

/// Returns a room's rule in a few words.
const char* RuleText(const VsModeData& mode);

/// Returns how many bars, 1 to 5, show that a room with this number of players is busy.
int BusyBarCount(int64_t players);

/// A screen with the rooms for a kind of match.
class ModesCtr : public BarsPanel {
 public:
  FIELDS(BarsPanel, vsGroupDragCtr, count, firstId, mode)
  Ref<VsGroupDragCtr> vsGroupDragCtr;
  int count = 0, firstId = 0;  ///< number of rooms, and the id of the first
  int mode = 0;                ///< RoomKind
  void Init() { vsGroupDragCtr->CreateCards(count, firstId, mode); }

 protected:
  void Fill() override;
};

/// The screen for a match on this device: against another person or the computer.
class OfflineModesCtr : public BarsPanel {
 public:
  FIELDS(BarsPanel, games)
  ACTIONS(BarsPanel, OnWithPlayer, OnWithAI)
  std::vector<Ref<Label>> games;  ///< "8-ball" or "9-ball" on each card

  void OnWithPlayer();
  void OnWithAI();

 protected:
  void Fill() override;
};
