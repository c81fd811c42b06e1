#pragma once
#include "engine/draw/Camera.h"
#include "match/PoolCtr.h"
#include "match/camera/CameraSF.h"
#include "match/table/TableView.h"
#include "ui/SceneCtr.h"

/// The scene of a match: its two cameras and its table. Passes the input of the HUD's controls to the match.
class PlaySceneCtr : public SceneCtr {
 public:
  FIELDS(SceneCtr, poolCtr, camera2D, camera3D, tableView)

  static constexpr int view_2d = 1, view_3d = 2;

  Ref<PoolCtr> poolCtr;
  Ref<Camera> camera2D;    ///< from above
  Ref<CameraSF> camera3D;  ///< moves around the table
  Ref<TableView> tableView;

  /// Returns the scene, or null if it isn't loaded.
  static Ref<PlaySceneCtr> Instance();

  void Create() override;
  SceneState Kind() const override { return SceneState::PLAY; }
  void Enter() override;
  void Exit() override;
  void OnPause() override;
  void OnResume() override;
  void OnBack() override;
  bool IsCovered() const;  ///< a dialog or the menu is in front of the table, or is just closing
  /// Switches the match's cameras on or off. They start switched on, so that the table is prepared for
  /// drawing behind the loading screen.
  void EnableCameras(bool on);

  // ---- input from the HUD's controls. Points and distances are pixels, forces are fractions of full power.
  bool PullCue(float force) { return poolCtr->PullCue(force); }  ///< false: the player can't pull now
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
  static constexpr int kViewState2D = 0, kViewState3D = 1;  ///< the views in messages
  int GetViewState() const { return IsView2D() ? kViewState2D : kViewState3D; }
  void OnSwitchView();  ///< switches to the other view
  void OnSwitchView(int viewState);
  bool IsOnly3dView() const;  ///< the room allows only the 3D view
  void SelectTable();         ///< shows the table that the player has chosen

  // ---- the match
  void StartGame() override;
  void ResumeGame() override;
  void RematchGame();  ///< starts the same kind of match again; the other player breaks
  void OnBack2Menu();
  void ShowGameReulst();
  /// Call after the result. Once, after a win, asks the player to rate the game. Otherwise shows an advert if
  /// one is due. Then calls `showBack`.
  void HandleADAndRate(std::function<void()> showBack);

 private:
  void ShowVsResult();
  void PlayReset();
  void ResetSwitchView();
  void SwitchView();
  void Adjust();  ///< fits the 2D view into the screen

  int viewType = view_2d;
  bool isPausedByLeaving_ = false;  // OnPause has paused the match
};
