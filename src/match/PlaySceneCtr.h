#pragma once
#include "engine/draw/Camera.h"
#include "match/PoolCtr.h"
#include "match/camera/CameraSF.h"
#include "match/table/TableView.h"
#include "ui/SceneCtr.h"

/// The scene of a match: its two cameras, its table, and the way from the HUD's controls to the match.
class PlaySceneCtr : public SceneCtr {
 public:
  FIELDS(SceneCtr, poolCtr, camera2D, camera3D, tableView)

  static constexpr int view_2d = 1, view_3d = 2;

  Ref<PoolCtr> poolCtr;
  Ref<Camera> camera2D;    ///< from above
  Ref<CameraSF> camera3D;  ///< circles the table
  Ref<TableView> tableView;

  /// The loaded one; null outside the game scene.
  static Ref<PlaySceneCtr> Instance();

  void Create() override;
  SceneState Kind() const override { return SceneState::PLAY; }
  void Enter() override;
  void Exit() override;
  void OnPause() override;
  void OnResume() override;
  void OnBack() override;
  bool IsCovered() const;  ///< a dialog or the menu lies over the table, or just goes
  /// Whether the match's cameras see the table. They do under the loading screen: the table is ready with the
  /// menu.
  void Watch(bool on);

  // ---- what the HUD's controls report. Points and ways are pixels, forces parts of full power.
  bool PullCue(float force) { return poolCtr->PullCue(force); }  ///< false: not now
  void Strick(float force) { poolCtr->Shoot(force); }
  bool FineAdjustCue(Vec2 delta) { return poolCtr->FineAdjustCueDir(delta); }
  void AdjustSpin(float spx, float spy) { poolCtr->AdjustSpin(spx, spy); }  ///< -1 to 1, up is top spin
  bool CanResponsePlayUIEvent() { return poolCtr->CanResponsePlayUIEvent(); }
  void OnPlayDragPanel_TouchDown(Vec2 point) { poolCtr->OnPlayDragPanel_TouchDown(point); }
  void OnPlayDragPanel_Drag(Vec2 delta) { poolCtr->OnPlayDragPanel_Drag(delta); }
  void OnPlayDragPanel_QuickTap(Vec2 point) { poolCtr->OnPlayDragPanel_QuickTap(point); }
  void OnPlayDragPanel_TouchUp(Vec2 point) { poolCtr->OnPlayDragPanel_TouchUp(point); }

  // ---- view
  bool IsView2D() const { return viewType == view_2d; }
  Camera& CurrentCamera() const;
  int GetViewState() const { return IsView2D() ? 0 : 1; }  ///< as the server and the other player know it
  void OnSwitchView();
  void OnSwitchView(int viewState);
  bool IsOnly3dView() const;
  void SelectTable();  ///< puts the player's table into the hall

  // ---- the match
  void StartGame() override;
  void ResumeGame() override;
  void RematchGame();  ///< the same again; the other player breaks
  void OnBack2Menu();
  void ShowGameReulst();
  /// After the result: the wish for a rating, once, or else an advert's turn. Then `showBack`.
  void HandleADAndRate(std::function<void()> showBack);

 private:
  void ShowVsResult();
  void PlayReset();
  void ResetSwitchView();
  void SwitchView();
  void Adjust();

  int viewType = view_2d;
  bool held_ = false;  // while the player is away
};
