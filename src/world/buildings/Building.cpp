#include "world/buildings/Building.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/model/ClipPlayer.h"
#include "platform/ui/Stage.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectManager.h"
#include "world/DragController.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Makeup.h"
#include "world/production/BuildingMine.h"
#include "world/production/BuildingProductItem.h"

COMPONENT(Building)

void Building::Created() {
  GameBehaviour::Created();
  m_update_inteval = 1;
  if (BattleManager::Instance) EffectManager::CacheInPool(PrefabEffectHit);
}

// Assigns the record that this building shows, and builds the model. With for_disp, the building is only a picture on a
// panel.
void Building::Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp) {
  const bool is_first_record = MyInst == nullptr;
  MyInst = &inst;
  InstID = inst.ID;
  Team = team;
  m_building_data = &bdata;
  OnlyForDisp = for_disp;
  ProtoID = bdata.ID;
  ResetData();
  UpdateBuildingMeshByState(/*calc_bounds=*/true);
  if (BattleManager::Instance && BattleManager::Instance->CurBattleStage() != BattleStage::Over) InitialHPBar();
  InitialModelPositionAndCollision();
  if (is_first_record && !for_disp) RegDelegates();
}

// Computes the building's values from its record and its table row, and restores its full HP.
void Building::ResetData() {
  const BuildingData& row = *MyData();
  const BuildingGradeGrowthData* growth = MyCurGrowthData();
  MyType = row.MyType();
  SkillID = row.SkillID;
  ShootDistance = row.RangeMax;
  ShootRangeMin = row.RangeMin;
  WorkTime = row.WorkTime + (growth ? growth->WorkTime : 0);
  CurAttPhysx = MyInst->CurAttPhysx();
  CurAttMagic = MyInst->CurAttMagic();
  MaxHP = MyInst->CurHP();  // a record stores no damage, so this is the full HP for the building's grade
  SetInitialHP(MaxHP);
}

// Subscribes to the events to which all buildings react, such as taps, new records, and grades of the tribe that unlock
// the building.
void Building::RegDelegates() {
  Listen(DragController::OnDragControlClick, &Building::OnDragControlClick);
  Listen(Common::OnGameStateChanged, &Building::UpdateBuildSound);
  Listen(Avatar::OnAvatarDeath, &Building::OnAvatarDeath);
  Listen(WorldManager::OnCreateBuilding, &Building::OnCreateBuilding);
  Listen(RecordEvents::OnGetBuildingInstData, &Building::ReplaceRecord);
  ListenForOwnRecord(BuildingMessages::OnGatherBuildingStorageData, &Building::OnGatherBuildingStorageData);
  ListenForOwnRecord(BuildingMessages::OnBuildingStartUpgradeData, &Building::OnBuildingStartUpgradeData);
  ListenForOwnRecord(BuildingInfo::OnBuildingUpgrade, &Building::OnBuildingUpgrade);
  Listen(TribeInst::OnTribeInstUpgrade, [this](TribeInst& tribe) { TryUnlock(tribe.ID, tribe.Grade); });
  // The grade of the tribe's home can unlock the building, too.
  Listen(BuildingInfo::OnBuildingUpgrade, [this](BuildingInst& other) {
    if (other.MyType() == BuildingType::Home) TryUnlock(other.TribeInstID, other.Grade);
  });
}

void Building::Start() {
  GameBehaviour::Start();
  TryStart();
  UpdateTitleItem();
}

// Puts the building into the state that its record has and starts its work, unless it is only for show.
void Building::TryStart() {
  if (!MyInst || m_started) return;
  m_started = true;
  if (OnlyForDisp) return UpdateMakeups();
  // With save_to_inst, later changes of the state are also written into the record.
  CurStateMachine.SetCurState(BuildingState::Of(MyInst->MyState()), /*save_to_inst=*/true);
  if (IsDestroyed()) ShowDestroyMesh(/*show_effect=*/false);
  UpdateMakeups();
  if (HomeManager::Instance) {
    const bool is_own_village = Common::CheckCurrentMyTribe();
    // The tribe may have reached the grade that unlocks this building while another scene was shown.
    if (is_own_village && MyTribe()) TryUnlock(MyTribe()->ID, MyTribe()->Grade);
    OnStartInHome();
  } else if (BattleManager::Instance) {
    OnStartInBattle();
  }
}

void Building::Destroyed() {
  StopSound();
  GameBehaviour::Destroyed();
}

// Called once a second: lets the building work or fight, and starts an animation if none is playing.
void Building::UpdateRepeat() {
  if (OnlyForDisp || !MyInst) return;
  if (BattleManager::Instance) {
    OnUpdateInBattle();
  } else {
    OnUpdateInHome();
  }
  const bool is_being_moved = m_cur_move_step != MoveStep::None;
  if (IsDestroyed() || is_being_moved || IsAnimationPlaying()) return;
  const bool is_building_site = m_is_in_build;
  PlayAnimation(is_building_site ? "Work" : RestingAnimation());
}

void Building::OnUpdateInHome() { CurStateMachine.SMUpdate(m_update_inteval); }

// --- record and table rows ---

const BuildingData* Building::MyData() const {
  return m_building_data ? m_building_data : DataBank().GetBuildingData(ProtoID);
}

const std::string& Building::Name() const { return MyData() ? MyData()->Name : Object().Name(); }
TribeInst* Building::MyTribe() const { return MyInst ? MyInst->MyTribeInst() : nullptr; }
int Building::ProductID() const { return MyInst ? MyInst->ProductID : 0; }

const BuildingGradeGrowthData* Building::MyCurGrowthData() const {
  return MyInst ? MyInst->GradeGrowthData() : nullptr;
}
const BuildingGradeGrowthData* Building::MyNextGrowthData() const {
  return MyInst ? MyInst->NextGradeGrowthData() : nullptr;
}

float Building::BuildTime() const {
  const ProductData* construction = DataBank().GetProductData(ProtoID);
  return construction ? construction->ProduceTime : 0;
}

// The server has sent the record of a building. If it is the record of this building, uses it from now on.
void Building::ReplaceRecord(BuildingInst& inst) {
  const bool replaces_local = MyInst->IsLocal && MyInst != &inst && inst.ProtoID == ProtoID && inst.IsMine() &&
                              MyInst->TribeInstID == inst.TribeInstID;
  if (replaces_local) BuildingInfo::RemoveInst(*MyInst, /*delete_db=*/true);
  if (!replaces_local && !IsOwn(inst)) return;
  MyInst = &inst;
  InstID = inst.ID;
  OnGetBuildingInstData();
}

void Building::UpdateFromRecord() {
  if (MyInst->IsLocal) return;
  ResetData();
  if (MyInst->MyState() != BuildingInstState::InBuild) CloseInBuild();
  CurStateMachine.ChangeState(BuildingState::Of(MyInst->MyState()));
  if (IsRecordIdle()) UpdateBuildingMeshByState(/*calc_bounds=*/false);
}

// Writes the new state into the building's record. A stun is not stored: the record keeps the state from before, to
// which the building returns afterwards.
void Building::SaveBuildingState(const BuildingState& old_state, const BuildingState& new_state) {
  const BuildingState* const stunned = BuildingFreezeState::Instance();
  const BuildingInstState code = new_state.Code();
  const BuildingInstState old_code = old_state.Code();
  const bool is_destroyed = code == BuildingInstState::Destoy;
  const bool is_stunned = &new_state == stunned;
  const bool recovers = &old_state == stunned && !is_destroyed;  // a destruction also ends a stun, but is no recovery
  const bool belongs_to_player = MyTribe() && MyTribe()->AccountID > 0;
  const bool is_protected = is_destroyed && belongs_to_player;  // players do not lose their buildings

  // Permanent is false if the record is needed only for a while, for example for one battle.
  const bool is_stored = MyInst && MyInst->Permanent && !is_stunned && !recovers && !is_protected;
  if (is_stored && MyInst->ChangeState(code)) {
    // Tells the server that a building was unlocked, placed or finished. Upgrades are not reported here, because they
    // have requests of their own.
    const bool was_unfinished = old_code == BuildingInstState::Locked || old_code == BuildingInstState::PreBuild ||
                                old_code == BuildingInstState::InBuild;
    if (was_unfinished && MyInst->IsMine()) BuildingMessages::SubmitBuildingChangeState(InstID, code);
  }
  OnBuldingChangeState(*this, code);
}

// --- model ---

// Chooses the model for the building's grade. A grade without a model of its own looks like the grade before.
void Building::UpdateBuildingMeshByState(bool calc_bounds) {
  const SceneObject* mesh = PrefabMesh.Original();
  for (int grade = 2; grade <= MyInst->Grade; ++grade) {
    const BuildingGradeGrowthData* row = MyInst->GetGradeGrowthData(grade);
    if (!row) break;
    const int number = row->UpgradeMeshIndex;  // counted from 1
    const bool has_own_model = number >= 1 && number <= std::ssize(PrefabUpgradeMeshList);
    if (has_own_model) mesh = PrefabUpgradeMeshList[static_cast<std::size_t>(number - 1)].Original();
  }
  UpdateMesh(mesh, calc_bounds);
}

// Replaces the building's model, and finds the places that are marked in the new model, such as WorkerPoint.
void Building::UpdateMesh(const SceneObject* prefab, bool calc_bounds) {
  GameBehaviour::UpdateMesh(prefab, calc_bounds);
  if (m_mesh_changed) {  // set by GameBehaviour::UpdateMesh
    IdolPoint = FindPointByName(IdolPointName);
    ProductRootPoint = FindPointByName(ProductPointName);
    WorkerPoint = FindPointByName(WorkerPointName);
    HitPoint = FindPointByName(HitPointName);
    if (!HitPoint) HitPoint = GetModelRoot();
    // Saves time: the parts of the model only move while the building is near the screen.
    for (const Ref<ClipPlayer>& each : m_cur_animation_list) each->PosesOnlyWhenSeen = true;
    UpdateMakeups();
  }
  // The pictures of buildings are drawn for the defenders' side. Those of the attackers are mirrored.
  CurFaceToLeft = !BattleManager::Instance || Team != AttackingTeam;
  if (CurFaceToLeft) return;
  // Mirrors the model, or all models if the building has several (ModelRootList).
  for (const Ref<SceneObject>& root : ModelRootList.empty() ? std::vector{ModelRoot} : ModelRootList) {
    if (root) root->Scale.x = -std::abs(root->Scale.x);
  }
}

// Saves time while the building is off the screen: the building, its effects and its markers are not drawn then.
void Building::AddToStage(Stage& stage) {
  constexpr float Overhang = 250, Height = 2000;  // larger than anything that belongs to a building
  const float margin = std::max(Overhang, m_cur_range_effect_obj ? ShootDistance : 0);
  const bool is_on_screen = stage.Shows({-margin, -Height / 2, BodyRect.x + 2 * margin, Height});
  if (!is_on_screen) stage.AlphaBelow = 0;  // makes all parts of the building invisible, so the stage skips them
}

void Building::ClearMesh() {
  ClearMakeup();
  GameBehaviour::ClearMesh();
}

void Building::UpdateIdleState() {
  if (MyInst) UpdateBuildingMeshByState(/*calc_bounds=*/false);
  PlayAnimation("Idle");
  PlayEffectIdle();
}

// --- title ---

// Creates the title above a building of the village, and updates the title if the building's state or text has changed.
void Building::UpdateTitleItem() {
  constexpr float InFront = -50;
  if (!MyInst || OnlyForDisp) return;
  const BuildingInstState state = MyInst->MyState();
  const std::string_view text = TitleText();
  const bool is_first_update = !m_was_title_updated;
  const bool has_changed = state != m_title_state || text != m_title_text;
  if (!is_first_update && !has_changed) return;
  m_was_title_updated = true;
  m_title_state = state;
  m_title_text = text;  // if empty, the title shows the building's name
  if (is_first_update && HomeManager::Instance) {
    m_title_item = PrefabTitleBtn.Create(&Object());
    if (m_title_item) m_title_item->Position = {BodyRect.x / 2, TitleHeight(), InFront};
  }
  OnTitleChanged(*this);
}

// --- taps ---

// A tap on a locked building tells the player which grade the tribe needs. A tap on any other building in the village
// usually opens its menu.
void Building::OnClick() {
  if (m_cur_move_step != MoveStep::None || OnlyForDisp) return;
  PlayAnimation("Click");
  PlaySoundByName(AudioOnClick);
  if (CurStateMachine.Is<BuildingLockedState>()) {
    return Announce(FormatText(Texts::Get("LockedByGrade"), Texts::Get("Tribe"), MyData()->HomeGrade));
  }
  GameBehaviour::OnClick();
  const bool is_in_village = HomeManager::Instance && HomeManager::Instance->FinishInitialHome;
  const bool is_fight_under_way = CurrentField() != nullptr;  // in the village, this is a raid
  // During a raid, the player watches the raiders. The building's menu could hide them.
  if (is_in_village && !is_fight_under_way) OnClickInHome();
}

// A tap in the village closes the building's menu, unless it hits the building or one of its decorations.
void Building::OnDragControlClick(SceneObject* clicked) {
  if (!m_cur_pop_menu || clicked == &Object()) return;
  const Makeup* makeup = clicked ? clicked->Get<Makeup>() : nullptr;
  if (!makeup || makeup->Owner.Get() != this) ShowUI(false);
}

// Opens or closes the building's menu. In the village of another tribe, shows the building's name and grade instead.
void Building::ShowUI(bool show) {
  if (!MyInst || !HomeManager::Instance) return;
  const bool is_own_village = Common::CheckCurrentMyTribe();
  if (!is_own_village) {
    if (show) ShowNameAndGrade();
    return;
  }
  const bool is_being_moved = m_cur_move_step != MoveStep::None;
  if (is_being_moved || MyInst->IsLocal) return;  // IsLocal: no server has sent this record
  if (show) {
    if (!IsDestroyed()) m_cur_pop_menu = UIManager::ShowBuildingPopMenu(*this);
    return;
  }
  const Ref<Component> menu = std::exchange(m_cur_pop_menu, {});
  if (menu && !menu->IsDying()) UIManager::CloseBuildingPopMenu();
}

void Building::ShowUIOperation() { FocusCamera(); }

void Building::ShowNameAndGrade() {
  const bool has_grade = MyType != BuildingType::BuildSlot;
  Announce(has_grade ? FormatText("{0}, {1}{2}", Name(), MyInst->Grade, Texts::Get("Grade")) : Name());
  FocusCamera();
}

void Building::FocusCamera(float time) {
  if (WorldManager::Instance) WorldManager::Instance->GlideTo(*this, time);
}

void Building::Announce(const std::string& text) { CommonNetwork::BeginWarning(text, Color()); }

void Building::PlaySoundByName(const std::string& name) {
  if (!name.empty()) PlaySound(SoundClip(name), /*loop=*/false);
}

// --- production ---

void Building::ChangeCurProductID(int product_id) {
  if (!MyInst || !MyInst->ChangeProductID(product_id)) return;
  const bool is_ours = !MyInst->IsLocal && MyInst->IsMine();
  if (is_ours) BuildingMessages::SubmitBuildingChangeProductID(InstID, product_id);
}

// Returns the mine from which this building gets its product, or null. The first time, also sets the building's product
// to that of the mine.
BuildingMine* Building::MyTargetMine() {
  if (m_mine_target || !MyData()) return m_mine_target.Get();
  m_mine_target = dynamic_cast<BuildingMine*>(WorldManager::OldestBuilding(MyData()->MineBuildingID));
  if (m_mine_target) ChangeCurProductID(m_mine_target->ProductID());
  return m_mine_target.Get();
}

// The price of another place in the production queue, or 0 if no more can be added.
int Building::GetNewQueueNumDiamonds() const {
  if (!MyInst || MyInst->QueueNum() >= MyData()->MaxQueueNum) return 0;
  return CommonManager::ConvertQueueNumToDiamond(MyInst->QueueNum());
}

std::vector<BuildingProductItem*> Building::ProductItemList() const { return Object().AllBelow<BuildingProductItem>(); }
