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

// A building in the village or in a battle. The position of its object is the left end of the building, on the ground.
class Building : public GameBehaviour {
 public:
  static inline Event<Building&, BuildingInstState> OnBuldingChangeState;
  static inline Event<Building&> OnBuidDestroied;
  // Raised when a new building is finished, or when DoUpgrade has upgraded a building.
  static inline Event<Building&> OnBuildingFinishBuild;
  static inline Event<Building&, Avatar&> OnBuildingCheckIn;
  static inline Event<Building&> OnBuildingMakeupChange;
  static inline Event<Building&, Avatar&> OnRemoveWorker;
  static inline Event<Building&, float /*damage*/, GameBehaviour* /*attacker*/> OnBuildingTakeDamage;
  Event<Building&> OnUpdateMakeups;

  // These fields are set in the building's XML template

  // If true, the building has a fixed place, and the player cannot move it.
  bool StaticPosition = false;
  bool IsBlockRoad = false;
  bool WorkerStayInBuilding = false;
  float WalkExtendLeft = 0, WalkExtendRight = 0;  // how far its workers walk from its middle, to each side
  Template<SceneObject> PrefabOperationBtn;       // the button in the building's menu that opens the building's panel
  std::string OperationName;                      // the key of the text on PrefabOperationBtn

  // With for_disp, the building is only for show, for instance on a panel.
  virtual void Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp);
  void TryStart();  // puts the building into the state that its record has; only the first call has an effect

  RecordPtr<BuildingInst> MyInst;
  BuildingType MyType;
  const BuildingData* MyData() const;
  TribeInst* MyTribe() const;
  AvatarType MyAvatarType() const override { return AvatarType::Building; }
  const BuildingGradeGrowthData* MyCurGrowthData() const;  // null at grade 1
  const BuildingGradeGrowthData* MyNextGrowthData() const;
  float BuildTime() const;

  BuildingStateMachine CurStateMachine{*this};
  bool IsIdle() const { return CurStateMachine.Is<BuildingIdleState>(); }
  bool IsDestroyed() const { return CurStateMachine.Is<BuildingDestroyState>(); }
  void SaveBuildingState(const BuildingState& old_state, const BuildingState& new_state);
  void UpdateFromRecord();  // shows the state and the values that the record has now
  // Called when the building enters BuildingIdleState. Derived classes start their work here.
  virtual void UpdateIdleState();

  // --- the title above the building ---

  Event<Building&> OnTitleChanged;
  BuildingInstState TitleState() const { return m_title_state; }
  const std::string& TitleOverride() const { return m_title_text; }  // replaces the building's name if not empty
  SceneObject* TitleItem() const { return m_title_item.Get(); }
  void UpdateTitleItem();

  // --- taps ---

  void OnClick() override;
  virtual void ShowUI(bool show);  // opens or closes the building's menu
  bool IsMenuOpen() const { return !!m_cur_pop_menu; }
  virtual void ShowUIOperation();  // opens the panel of this kind of building
  void ShowNameAndGrade();         // also moves the camera to the building

  // --- production ---

  int ProductID() const;
  void ChangeCurProductID(int product_id);
  BuildingMine* MyTargetMine();
  int GetNewQueueNumDiamonds() const;
  bool BuyQueueNum() { return false; }  // always fails: the client cannot buy places in the queue
  std::vector<BuildingProductItem*> ProductItemList() const;

  // --- building and upgrading ---

  bool CanUpgradeNow() const;  // whether the building is idle, and the tribe has the necessary grade and goods
  void DoUpgrade();
  virtual void FinishBuild();
  bool FinishBuildImmediately();               // for diamonds; returns false if that is not possible
  bool FinishUpgradeImmediately(bool manual);  // if `manual` is set, a warning says when diamonds are missing
  void CancelBuild() {}                        // construction cannot be cancelled
  void StartInBuild();
  void StartBuildingUpgrading();

  // --- moving the building to another place in the village ---

  enum class MoveStep { None, PluckUp, Moving };  // PluckUp: the player has lifted the building and may move it
  MoveStep CurMoveStep() const { return m_cur_move_step; }
  void StartFlashing();  // until MeshColor::StopFlash is called
  void BeginMoveState();
  void StartMoveStep(bool to_left);  // lets the building change places with its neighbour
  float DistanceFromView() const;    // from the middle of the screen to the middle of the building
  void EndMoveState();
  void ConfirmPlace();  // starts the construction of a new building at its present place

  // --- decorations ---

  const std::vector<Ref<Makeup>>& CurMakeUpList() const { return m_cur_makeup_list; }
  // Puts a decoration on the building, and removes the old decoration of the same type. Returns one object for each
  // place where the building shows the new decoration.
  std::vector<Makeup*> ChangeMakeup(int makeup_id);
  int RemoveMakeup(MakeupType mtype);  // returns the ID of the removed decoration, or 0 if there was none
  void UpdateMakeups();
  void ClearMakeup();

  // --- workers ---

  // The avatars that belong to this building, such as the animals of a farm.
  std::vector<Ref<Avatar>> BindAvatarList;
  virtual void SetWorker(Avatar& avatar);  // asks the avatar to come and work here
  void RemoveWorker(Avatar& avatar);
  void ClearWorkers();
  // Calls the workers with this ProtoID to work, or all if it is 0. If there are none, tries to create one.
  void UpdateWorkers(int worker_id);
  Avatar* CreateWorker(int proto_id, bool call_to_work);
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
  Avatar* CurFighter() const { return m_cur_fighter.Get(); }  // the avatar that guards the building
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
  void UpdateRepeat() override;  // called once a second
  void UpdateMesh(const SceneObject* prefab, bool calc_bounds) override;
  void ClearMesh() override;
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;
  void OnCheckInBattle(Avatar& avatar) override;
  void OnCheckOutBattle(Avatar& avatar) override;

  virtual void RegDelegates();  // subscribes to events; not called if the building is only for show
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
  // The following handlers are only called for events about this building's own record.
  virtual void OnGetBuildingInstData() {}
  virtual void OnBuildingUpgrade();
  virtual void OnGatherBuildingStorageData(const ProductStacks& products);

  // Subscribes to an event whose first argument is a building record or its ID. The handler is only called for this
  // building's own record, and does not get that argument.
  template <class Record, class... Arguments, class Kind, class... Parameters>
  void ListenForOwnRecord(Event<Record, Arguments...>& event, void (Kind::*handler)(Parameters...)) {
    Listen(event, [this, handler](Record record, Parameters... parameters) {
      if (IsOwn(record)) (static_cast<Kind*>(this)->*handler)(parameters...);
    });
  }
  bool IsOwn(int building_inst_id) const { return MyInst && building_inst_id == InstID; }
  bool IsOwn(const BuildingInst& inst) const { return IsOwn(inst.ID); }
  bool IsOwn(const BuildingInst* inst) const { return inst && IsOwn(inst->ID); }

  bool IsWorker(Avatar& avatar) const;
  bool AddBoundAvatar(Avatar& avatar);  // adds the avatar to BindAvatarList; returns false if the list has it already

  // Returns the tribe's record of this kind of avatar. If there is none, creates a temporary one in a battle, and
  // returns null elsewhere.
  AvatarInst* FighterRecord(int proto_id) const;
  bool IsRecordIdle() const { return MyInst && MyInst->MyState() == BuildingInstState::Idle; }
  const std::string& Name() const;
  static void Announce(const std::string& text);  // shows a message to the player
  void FocusCamera(float time = 1);

  void PlaySoundByName(const std::string& name);  // does nothing if the name is empty

  Ref<SceneObject> IdolPoint, ProductRootPoint, WorkerPoint;

 private:
  void AddToStage(Stage& stage) override;
  const AvatarInst* GuardRecord() const;
  void ResetData();
  void UpdateBuildingMeshByState(bool calc_bounds);
  void ReplaceRecord(BuildingInst& inst);
  bool CanShootAt(const GameBehaviour& target) const;
  void FindTarget(int target_team);
  void PointWeaponAt(const GameBehaviour& target);
  void OnDragControlClick(SceneObject* clicked);

  void OnBuildingStartUpgradeData(bool ret);
  void TryUnlock(int tribe_inst_id, int grade);
  void ShowInBuild();
  void CloseInBuild();
  void UpdateBuildSound();
  template <class Marker>
  void ShowBuildMarker();

  // XML templates can call the next four functions.
  void UpdateCanUpgradeStatus();
  void PlayEffectSteal();
  void OnEffectWoodsFinish();
  void OnDlgConfirmProductStoreFull(bool confirmed);

  void FinishMoveStep();
  void PutDown();
  Routine CollapseAfter(PooledRef<EffectBase> effect);

  std::vector<Makeup*> CreateMakeups(const MakeupData& row);
  std::vector<SceneObject*> PointsFor(MakeupType mtype);
  SceneObject* PointOrBuilding(const std::string& name);
  SceneObject* WorkPoint() const;
  static void CloseEffect(PooledRef<EffectBase>& effect);

  std::string AudioOnClick = "Sounds/BuildingTap", AudioOnPluckUp = "Sounds/PluckUp", AudioOnPutDown = "Sounds/PutDown";
  std::string AudioOnBuilding = "Sounds/Hammering", AudioOnFinishBuild = "Sounds/FinishBuild";
  std::string AudioOnUpgrade = "Sounds/UpgradeDone", AudioOnFinishWork, AudioOnHit, AudioOnDestroy;
  Template<SceneObject> PrefabEffectHit, PrefabEffectInBuild, PrefabEffectFinishBuild, PrefabEffectWorking,
      PrefabEffectFinishWork, PrefabEffectFull, PrefabEffectEmpty, PrefabEffectRange, PrefabEffectSteal;
  Template<SceneObject> PrefabMeshInBuild, PrefabMeshDestroy, PrefabMeshWeapon, PrefabTitleBtn, PrefabCanUpgradeIcon;
  // The models that replace PrefabMesh at higher grades. BuildingGradeGrowthData::UpgradeMeshIndex counts them from 1.
  std::vector<Template<SceneObject>> PrefabUpgradeMeshList;
  // Names of parts of the model, where decorations, goods and workers belong
  std::string FlagPointName = "FlagPoint", IdolPointName = "IdolPoint", ProductPointName = "ProductPoint";
  std::string WorkerPointName = "WorkerPoint", FirePointName, BellPointName, RoofPointName, PhotoPointName,
              UpgradePointName;

  const BuildingData* m_building_data = nullptr;
  bool m_started = false;
  PendingRequest m_finish_by_diamonds;
  Ref<BuildingMine> m_mine_target;

  Ref<SceneObject> m_title_item;
  bool m_was_title_updated = false;
  BuildingInstState m_title_state = BuildingInstState::Idle;
  std::string m_title_text;
  Ref<Component> m_cur_pop_menu;

  bool m_is_in_build = false;          // whether the building is shown as under construction
  Ref<SceneObject> m_cur_inbuild_obj;  // the marker that shows the remaining time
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
