#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "data/rows/BuildingRows.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/PendingRequest.h"
#include "scene/GameBehaviour.h"
#include "world/buildings/BuildingStates.h"

class Avatar;
class AvatarInst;
class BuildingMine;
class BuildingProductItem;
class ClipPlayer;
class EffectBase;
class FightSkill;
class Makeup;

// One building, at home or on a battle line, and the base of all kinds. It shows a record: its model and decorations,
// its state, the people who work there. Its object stands at its left end, on the ground.
//
// A template names what the building has; a step whose model, effect, sound or point is missing is left out.
class Building : public GameBehaviour {
 public:
  static inline Event<Building&, BuildingInstState> OnBuldingChangeState;
  static inline Event<Building&> OnBuidDestroied;
  static inline Event<Building&> OnBuildingFinishBuild;  // after a build, and after an upgrade
  static inline Event<Building&, Avatar&> OnBuildingCheckIn;
  static inline Event<Building&> OnBuildingMakeupChange;
  static inline Event<Building&, Avatar&> OnRemoveWorker;
  static inline Event<Building&, float /*damage*/, GameBehaviour* /*attacker*/> OnBuildingTakeDamage;
  Event<Building&> OnUpdateMakeups;

  // Set on the template
  bool StaticPosition = false;  // no layout and no player moves it
  bool IsBlockRoad = false;
  bool WorkerStayInBuilding = false;
  float WalkExtendLeft = 0, WalkExtendRight = 0;  // how far its workers wander
  Template<SceneObject> PrefabOperationBtn;       // for its menu
  std::string OperationName;                      // the key of that button's text

  // A copy for_disp is only to be looked at: it hears nothing, and leaves the record alone.
  virtual void Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp);
  void TryStart();  // takes up the record's state, once

  RecordPtr<BuildingInst> MyInst;
  BuildingType MyType;
  const BuildingData* MyData() const;
  TribeInst* MyTribe() const;
  AvatarType MyAvatarType() const override { return AvatarType::Building; }
  const BuildingGradeGrowthData* MyCurGrowthData() const;  // none at grade 1
  const BuildingGradeGrowthData* MyNextGrowthData() const;
  float BuildTime() const;

  BuildingStateMachine CurStateMachine{*this};
  bool IsIdle() const { return CurStateMachine.Is<BuildingIdleState>(); }
  bool IsDestroyed() const { return CurStateMachine.Is<BuildingDestroyState>(); }
  void SaveBuildingState(const BuildingState& old_state, const BuildingState& new_state);
  void ShowRecord();               // which may have changed behind its back
  virtual void UpdateIdleState();  // the look of a building that stands; the kinds take up their work

  // --- its title: the button finds the building above itself, and reads these two at first and at each change ---

  Event<Building&> OnTitleChanged;
  BuildingInstState TitleState() const { return m_title_state; }
  const std::string& TitleOverride() const { return m_title_override; }  // in place of its name, unless empty
  SceneObject* TitleItem() const { return m_title_item.Get(); }
  void UpdateTitleItem();

  // --- taps ---

  void OnClick() override;
  virtual void ShowUI(bool show);  // its menu
  bool IsMenuOpen() const { return !!m_cur_pop_menu; }
  virtual void ShowUIOperation();  // the panel of its kind
  void ShowNameAndGrade();         // all that a visitor gets for a tap

  // --- production ---

  int ProductID() const;
  void ChangeCurProductID(int product_id);
  BuildingMine* MyTargetMine();
  int GetNewQueueNumDiamonds() const;
  bool BuyQueueNum() { return false; }  // no server sells places
  std::vector<BuildingProductItem*> ProductItemList() const;

  // --- building and upgrading ---

  bool CanUpgradeNow() const;  // the tribe has the grade and the goods
  void DoUpgrade();
  virtual void FinishBuild();
  bool FinishBuildImmediately();  // for diamonds; false when they are missing
  bool FinishUpgradeImmediately(bool manual);
  void CancelBuild() {}  // a build cannot be taken back
  void StartInBuild();
  void StartBuildingUpgrading();

  // --- moving it along the strip ---

  enum class MoveStep { None, PluckUp, Moving };
  MoveStep CurMoveStep() const { return m_cur_move_step; }
  void StartFlashing();  // until its MeshColor is told to stop
  void BeginMoveState();
  void StartMoveStep(bool to_left);  // changes places with its neighbour
  float DistanceFromView() const;    // of its middle from that of the screen
  void EndMoveState();
  void ConfirmPlace();  // of a new one, which is built from now on

  // --- decorations ---

  const std::vector<Ref<Makeup>>& CurMakeUpList() const { return m_cur_makeup_list; }
  std::vector<Makeup*> ChangeMakeup(int makeup_id);  // in place of that of its type
  int RemoveMakeup(MakeupType mtype);                // gives its id, or 0
  void UpdateMakeups();
  void ClearMakeup();

  // --- workers ---

  std::vector<Ref<Avatar>> BindAvatarList;  // who belongs here
  virtual void SetWorker(Avatar& avatar);   // calls him to work here
  void RemoveWorker(Avatar& avatar);
  void ClearWorkers();
  void UpdateWorkers(int worker_id);  // 0: whoever belongs here
  Avatar* CreateWorker(int proto_id, bool set_worker);
  virtual void BindAvatarToBuilding(Avatar& avatar);

  // --- effects ---

  virtual void PlayEffectWorking();
  virtual void CloseEffectWorking();
  EffectBase* PlayEffectFinishWork();
  void PlayEffectFinishBuild();
  void PlayEffectFull();
  void CloseEffectFull();
  void PlayEffectRange(float range);
  void CloseEffectRange();

  // --- fighting ---

  int SkillID = 0;
  Avatar* CurFighter() const { return m_cur_fighter.Get(); }  // its guard
  FightSkill* CurSkill() const { return m_cur_skill.Get(); }
  Avatar* TryCreateAvatarInBattle(int team, float min_search_range);
  void UpdateSkill();
  void UpdateBattleStatus(int target_team);
  void CastSkill(GameBehaviour& target);

  void TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* owner_skill,
                  bool is_reflect) override;
  void ToDie(GameBehaviour* killer) override;
  void ShowDestroyMesh(bool show_effect);
  void AppendOutOfControl() override;
  void ReleaseOutOfControl() override;

 protected:
  void Created() override;
  void Start() override;
  void Step(float) override { UpdateTitleItem(); }
  void Destroyed() override;
  void UpdateRepeat() override;  // once a second
  void UpdateMesh(const SceneObject* prefab, bool calc_bounds) override;
  void ClearMesh() override;
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;
  void OnCheckInBattle(Avatar& avatar) override;
  void OnCheckOutBattle(Avatar& avatar) override;

  virtual void RegDelegates();  // once it has a record, unless it is only to be looked at
  virtual void OnStartInHome() {}
  virtual void OnStartInBattle();
  virtual void OnUpdateInHome();
  virtual void OnUpdateInBattle();
  virtual void OnClickInHome() { ShowUI(true); }
  virtual const char* RestingAnimation() const { return "Idle"; }
  virtual std::string_view TitleText() const { return {}; }
  virtual float TitleHeight() const { return BodyRect.y; }

  virtual void OnCreateBuilding(Building& /*building*/) {}
  virtual void OnAvatarDeath(Avatar& avatar);
  // These are about its own record.
  virtual void OnGetBuildingInstData() {}
  virtual void OnBuildingUpgrade();
  virtual void OnGatherBuildingStorageData(const ProductStacks& products);

  // Listens to an event whose first argument names a building record, for its own record only. The handler takes the
  // arguments after that one.
  template <class Record, class... Arguments, class Kind, class... Parameters>
  void ListenToOwn(Event<Record, Arguments...>& event, void (Kind::*handler)(Parameters...)) {
    Listen(event, [this, handler](Record record, Parameters... parameters) {
      if (IsOwn(record)) (static_cast<Kind*>(this)->*handler)(parameters...);
    });
  }
  bool IsOwn(int building_inst_id) const { return MyInst && building_inst_id == InstID; }
  bool IsOwn(const BuildingInst& inst) const { return IsOwn(inst.ID); }
  bool IsOwn(const BuildingInst* inst) const { return inst && IsOwn(inst->ID); }

  bool IsWorker(Avatar& avatar) const;
  bool TakeIn(Avatar& avatar);  // he belongs here from now on; false when he did before

  AvatarInst* FighterRecord(int proto_id) const;  // its tribe's, or one of its own grade for this battle
  bool IsRecordIdle() const { return MyInst && MyInst->MyState() == BuildingInstState::Idle; }
  const std::string& Name() const;
  static void Announce(const std::string& text);  // good news, in white
  void FocusCamera(float time = 1);

  void PlayTune(const std::string& name);  // once; nothing for no name

  Ref<SceneObject> IdolPoint, ProductRootPoint, WorkerPoint;

 private:
  void AddToStage(Stage& stage) override;
  const AvatarInst* GuardRecord() const;
  void ResetData();
  void UpdateBuildingMeshByState(bool calc_bounds);
  void AdoptRecord(BuildingInst& inst);
  void OnDragControlClick(SceneObject* clicked);

  void OnBuildingStartUpgradeData(bool ret);
  void TryUnlock(int tribe_inst_id, int grade);
  void ShowInBuild();
  void CloseInBuild();
  void UpdateBuildSound();
  template <class Marker>
  void ShowBuildMarker();

  // For the controls of a template and the moments of a clip
  void UpdateCanUpgradeStatus();
  void PlayEffectSteal();
  void OnEffectWoodsFinish();
  void OnDlgConfirmProductStoreFull(bool confirmed);

  void FinishMoveStep();
  void PutDown();
  Routine CollapseAfter(PooledRef<EffectBase> effect);

  std::vector<SceneObject*> PointsFor(MakeupType mtype);
  SceneObject* WorkPoint() const;
  static void CloseEffect(PooledRef<EffectBase>& effect);

  std::string AudioOnClick = "Sounds/BuildingTap", AudioOnPluckUp = "Sounds/PluckUp", AudioOnPutDown = "Sounds/PutDown";
  std::string AudioOnBuilding = "Sounds/Hammering", AudioOnFinishBuild = "Sounds/FinishBuild";
  std::string AudioOnUpgrade = "Sounds/UpgradeDone", AudioOnFinishWork, AudioOnHit, AudioOnDestroy;
  Template<SceneObject> PrefabEffectHit, PrefabEffectInBuild, PrefabEffectFinishBuild, PrefabEffectWorking,
      PrefabEffectFinishWork, PrefabEffectFull, PrefabEffectEmpty, PrefabEffectRange, PrefabEffectSteal;
  Template<SceneObject> PrefabMeshInBuild, PrefabMeshDestroy, PrefabMeshWeapon, PrefabTitleBtn, PrefabCanUpgradeIcon;
  std::vector<Template<SceneObject>> PrefabUpgradeMeshList;  // by the UpgradeMeshIndex of a grade, from 1
  // The names of parts of the model
  std::string FlagPointName = "FlagPoint", IdolPointName = "IdolPoint", ProductPointName = "ProductPoint";
  std::string WorkerPointName = "WorkerPoint", FirePointName, BellPointName, RoofPointName, PhotoPointName,
              UpgradePointName;

  const BuildingData* m_building_data = nullptr;
  bool m_started = false;
  PendingRequest m_finish_by_diamonds;
  Ref<BuildingMine> m_mine_target;

  Ref<SceneObject> m_title_item;
  bool m_has_title = false;
  BuildingInstState m_title_state = BuildingInstState::Idle;
  std::string m_title_override;
  Ref<Component> m_cur_pop_menu;

  bool m_is_in_build = false;
  Ref<SceneObject> m_cur_inbuild_obj;  // the marker
  Ref<SceneObject> m_can_upgrade_icon;

  MoveStep m_cur_move_step = MoveStep::None;
  Ref<Building> m_move_next_building;
  TimedCall m_move_step_end;

  std::vector<Ref<Makeup>> m_cur_makeup_list;
  PooledRef<EffectBase> m_cur_in_build_effect, m_cur_working_effect, m_cur_full_effect, m_cur_range_effect_obj,
      m_effect_steal;

  PooledRef<Avatar> m_cur_fighter;
  Ref<FightSkill> m_cur_skill;
  Ref<SceneObject> m_cur_weapon_obj;
  Ref<ClipPlayer> m_weapon_animation;

  FIELDS(Building, StaticPosition, IsBlockRoad, WorkerStayInBuilding, WalkExtendLeft, WalkExtendRight, OperationName,
         AudioOnClick, AudioOnBuilding, AudioOnFinishBuild, AudioOnHit, AudioOnDestroy, AudioOnPutDown, AudioOnPluckUp,
         AudioOnUpgrade, AudioOnFinishWork, FlagPointName, IdolPointName, FirePointName, BellPointName, RoofPointName,
         PhotoPointName, ProductPointName, WorkerPointName, UpgradePointName, PrefabOperationBtn, PrefabEffectHit,
         PrefabEffectInBuild, PrefabEffectFinishBuild, PrefabEffectWorking, PrefabEffectFinishWork, PrefabEffectFull,
         PrefabEffectEmpty, PrefabEffectRange, PrefabMeshInBuild, PrefabMeshDestroy, PrefabMeshWeapon, PrefabTitleBtn,
         PrefabUpgradeMeshList, PrefabEffectSteal, PrefabCanUpgradeIcon)
  OPERATIONS(Building, StartBuildingUpgrading, UpdateCanUpgradeStatus, PlayEffectSteal, OnEffectWoodsFinish,
             OnDlgConfirmProductStoreFull)
};
