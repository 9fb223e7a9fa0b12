#include "scene/GameBehaviour.h"

#include <algorithm>

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "platform/model/ClipPlayer.h"
#include "platform/ui/Stage.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/outfit/Horse.h"
#include "scene/buffs/Buff.h"
#include "scene/buffs/BuffManager.h"
#include "scene/effects/EffectManager.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(GameBehaviour)

void GameBehaviour::Created() {
  if (Common* common = Common::Instance.Get()) {
    GameBehaviorID = AsAvatar() ? common->GetNewAvatarID() : common->GetNewBehaviourID();
  }
  if (!BattleManager::Instance) return;
  EffectManager::CacheInPool(PrefabEffectPreDestroy);
  EffectManager::CacheInPool(PrefabEffectDestroy);
}

void GameBehaviour::Start() {
  if (m_update_inteval <= 0) return;
  Every(m_update_inteval, [this] {
    if (IsActive()) UpdateRepeat();
  });
}

int GameBehaviour::TargetTeam() const {
  if (HomeManager::Instance) return Team == Raid::Team ? VillageTeam : Raid::Team;
  return Team <= AttackingTeam ? DefendingTeam : AttackingTeam;
}

// --- position and size ---

float GameBehaviour::FarFromHere(const Vec3& position) const {
  const float ahead = (position.x - CurEdgeFrontPos().x) * Forward(Team);
  return ahead >= 0 ? ahead : std::max(-ahead - BodyRect.x, 0.0f);
}

SceneObject* GameBehaviour::AvatarRoot() {
  return WorldManager::Instance ? WorldManager::Instance->AvatarRoot.Get() : nullptr;
}

Vec3 GameBehaviour::CurWorldPos() const { return AvatarRoot() ? CurPos() + AvatarRoot()->Position : CurPos(); }

// Draws this object, and everything below it, at a distance of DrawOffset from the real position.
void GameBehaviour::AddToStage(Stage& stage) {
  if (DrawOffset == Vec2()) return;
  const Placement own = Object().LocalPlacement();
  const Vec2 local_offset = own.ToLocal(own.Origin + DrawOffset);  // projectiles are rotated, their DrawOffset is not
  stage.Place = stage.Place * Placement{local_offset};
}

// Returns the point of the body at which effects of hits appear. Despite the function's name, it is relative to
// AvatarRoot, if there is one.
Vec3 GameBehaviour::HitPosInWorld() const {
  const Vec3 offset{DrawOffset.x, DrawOffset.y, -10};  // in front of the body
  // To save time, the parts of some models stand still while the model is off the screen. Pose moves them, and HitPoint
  // with them, to where they belong now.
  ClipPlayer* player = HitPoint ? HitPoint->GetAbove<ClipPlayer>() : nullptr;
  if (player) player->Pose();
  const SceneObject* point = HitPoint ? HitPoint.Get() : GetModelRoot();
  const Vec3 hit = point->WorldPosition();
  const SceneObject* root = AvatarRoot();
  if (!root) return hit + offset;
  const Vec2 place = root->WorldPlacement().ToLocal({hit.x, hit.y});
  return Vec3{place.x, place.y, hit.z - root->WorldPosition().z} + offset;
}

// --- hit points ---

void GameBehaviour::SetCurHP(float value) {
  if (value == m_cur_hp) return;
  m_cur_hp = std::max(std::min(value, MaxHP), 0.0f);
  if (m_cur_hp == m_last_update_hp) return;
  m_last_update_hp = m_cur_hp;
  OnHPChanged(*this);
  UpdateHPBar();
}

void GameBehaviour::SetInitialHP(float value) { m_cur_hp = m_last_update_hp = value; }

bool GameBehaviour::LongShot() const {
  const Avatar* avatar = AsAvatar();
  return avatar ? avatar->MyData() && avatar->MyData()->LongShot : IsBuilding();
}

void GameBehaviour::TakeDamage(float damage, int, GameBehaviour*, FightSkill*, bool) { SetCurHP(m_cur_hp - damage); }

void GameBehaviour::ToDie(GameBehaviour*) {
  ClearBuffs();
  CloseEffectIdle();
  if (m_hp_bar) m_hp_bar->SetVisible(false);
}

// Creates the HP bar if there is none yet, gives it the colour of the team, and hides it.
void GameBehaviour::InitialHPBar() {
  constexpr float MaxWidthOfAvatars = 80, WidthOfBuildings = 100, Thickness = 10;
  if (!m_hp_bar) {
    SceneObject* bar = PrefabHPBar.Create(&Object());
    m_hp_bar = bar ? bar->Get<UIHpBar>() : nullptr;
    if (!m_hp_bar) return;
    const float width = AsAvatar() ? std::min(BodyRect.x, MaxWidthOfAvatars) : WidthOfBuildings;
    const float middle = AsAvatar() ? 0 : BodyRect.x / 2;  // buildings and bars have their origin at the left end
    m_hp_bar->Create(width, Thickness, ToInt(MaxHP));
    bar->Position = bar->Position + Vec3{middle - width / 2, HeightOfHPBar(), 0};
  }
  SetSprite(m_hp_bar->UISpriteHP, BattleManager::IsPlayersTeam(Team) ? "ProcessGreen" : "ProcessRed");
  m_hp_bar->SetVisible(false);
}

// The height of the HP bar above the object's origin.
float GameBehaviour::HeightOfHPBar() const {
  constexpr float MaxOfAvatars = 400, OfRoadBlocks = 180;
  const Avatar* avatar = AsAvatar();
  if (avatar && avatar->CurHorse() && avatar->CurHorse()->HPBarPoint) return avatar->TopOfHead();
  if (HPBarHeight != 0) return HPBarHeight;
  if (avatar) return std::min(BodyRect.y, MaxOfAvatars);
  const auto* building = dynamic_cast<const Building*>(this);
  return building && building->IsBlockRoad ? OfRoadBlocks : BodyRect.y;
}

void GameBehaviour::UpdateHPBar() {
  if (m_hp_bar) m_hp_bar->SetFillAmount(MaxHP > 0 ? m_cur_hp / MaxHP : 0, 0);
}

// --- buffs ---

void GameBehaviour::AddBuff(int buff_id, FightSkill* owner_skill, TargetType target_type) {
  if (const BuffData* data = DataBank().GetBuffData(buff_id)) AddBuff(*data, owner_skill, target_type);
}

// Whether this object can get buffs, and the buff's row allows it as a target. target_type says how the object is
// related to the caster.
bool GameBehaviour::AcceptsBuff(const BuffData& data, TargetType target_type) const {
  const auto within = [](int bits, int allowed) { return (bits & ~allowed) == 0; };
  if (!CanAffectBuff() || !within(target_type, data.TargetType) || !within(MyAvatarType(), data.AvatarType)) {
    return false;
  }
  const AvatarData* row = AsAvatar() ? AsAvatar()->MyData() : nullptr;
  return data.Catalog <= 0 || (row && within(row->Catalog, data.Catalog));
}

// Puts a buff on this object, if AcceptsBuff allows it. If the object already has a buff with this ID, that buff's time
// starts again instead.
void GameBehaviour::AddBuff(const BuffData& data, FightSkill* owner_skill, TargetType target_type) {
  if (!AcceptsBuff(data, target_type)) return;
  if (Buff* existing = FindBuff(data.ID)) {
    const bool has_ended = existing->CurBuffStep() == Buff::BuffStep::Destroy;
    if (!has_ended) return existing->ResetBuff();
    OnBuffDestroied(*existing);  // removes the old buff from the list
  }
  Buff* buff = BuffManager::CreateBuff(data, owner_skill, *this);
  if (buff && buff->CurBuffStep() != Buff::BuffStep::Destroy) m_buff_list.push_back({data.ID, buff});
}

Buff* GameBehaviour::FindBuff(int buff_id) const {
  const auto found = std::ranges::find(m_buff_list, buff_id, &BuffEntry::ID);
  return found == m_buff_list.end() ? nullptr : found->Instance.Get();
}

void GameBehaviour::OnBuffDestroied(Buff& buff) {
  std::erase_if(m_buff_list, [&](const BuffEntry& each) { return !each.Instance || each.Instance.Get() == &buff; });
}

void GameBehaviour::RemoveBuff(int buff_id) {
  if (Buff* buff = FindBuff(buff_id)) buff->DoReleaseBuff();
}

void GameBehaviour::ClearBuffs() {
  if (m_buff_list.empty()) return;
  for (const BuffEntry& each : std::exchange(m_buff_list, {})) {
    if (each.Instance) each.Instance->DoReleaseBuff();
  }
}

void GameBehaviour::ResetBuffStates() {
  m_cur_buff_state_types = {};
  m_outofcontrol_count = 0;
}

// --- visitors ---

void GameBehaviour::CheckIn(Avatar& avatar) {
  if (HomeManager::Instance) {
    OnCheckInHome(avatar);
  } else if (BattleManager::Instance) {
    OnCheckInBattle(avatar);
  }
}

void GameBehaviour::CheckOut(Avatar& avatar) {
  if (HomeManager::Instance) {
    OnCheckOutHome(avatar);
  } else if (BattleManager::Instance) {
    OnCheckOutBattle(avatar);
  }
}

void GameBehaviour::StandIdle(Avatar& avatar) { avatar.CurActStateMachine.ChangeState(IdleState); }
