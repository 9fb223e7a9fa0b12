#include <algorithm>

#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/ZhongzhuManage.h"

// The values that an avatar has in a fight, and what it spends and recovers there: HP, mana, food and fury.

namespace {

struct PrimaryValue {
  float Avatar::*Value;
  AttribType Type;
};
constexpr PrimaryValue PrimaryValues[] = {{&Avatar::Physx, AttribType::Physx},
                                          {&Avatar::Strength, AttribType::Stength},
                                          {&Avatar::Intel, AttribType::Intel},
                                          {&Avatar::Agile, AttribType::Agile}};

struct FightingValue {
  float Avatar::*Value;
  float Avatar::*Current;                 // the copy that buffs may change; null if there is none
  float (AvatarInst::*OfRecord)() const;  // the record's value, to which each piece of equipment adds its own
  float SecondaryAttribs::*OfRow;         // what a piece of equipment adds
};
constexpr FightingValue FightingValues[] = {
    {&Avatar::HP, &Avatar::MaxHP, &AvatarInst::CurHP, &SecondaryAttribs::HP},
    {&Avatar::HPRecover, &Avatar::CurHPRecover, &AvatarInst::CurHPRecover, &SecondaryAttribs::HPRecover},
    {&Avatar::MP, &Avatar::MaxMP, &AvatarInst::CurMP, &SecondaryAttribs::MP},
    {&Avatar::MPRecover, &Avatar::CurMPRecover, &AvatarInst::CurMPRecover, &SecondaryAttribs::MPRecover},
    {&Avatar::MaxFood, nullptr, &AvatarInst::MaxFood, &SecondaryAttribs::Food},
    {&Avatar::FoodRecover, &Avatar::CurFoodRecover, &AvatarInst::CurFoodRecover, &SecondaryAttribs::FoodRecover},
    {&Avatar::MoveSpeed, &Avatar::CurMoveSpeed, &AvatarInst::CurMoveSpeed, &SecondaryAttribs::MoveSpeed},
    {&Avatar::AttSpeed, &Avatar::CurAttSpeed, &AvatarInst::CurAttSpeed, &SecondaryAttribs::AttSpeed},
    {&Avatar::AttPhysx, &Avatar::CurAttPhysx, &AvatarInst::CurAttPhysx, &SecondaryAttribs::AttPhysx},
    {&Avatar::AttMagic, &Avatar::CurAttMagic, &AvatarInst::CurAttMagic, &SecondaryAttribs::AttMagic},
    {&Avatar::DefPhysx, &Avatar::CurDefPhysx, &AvatarInst::CurDefPhysx, &SecondaryAttribs::DefPhysx},
    {&Avatar::DefMagic, &Avatar::CurDefMagic, &AvatarInst::CurDefMagic, &SecondaryAttribs::DefMagic},
    {&Avatar::DeDef, &Avatar::CurDeDef, &AvatarInst::CurDeDef, &SecondaryAttribs::DeDef},
};

}  // namespace

// Computes all values from the record and its equipment. The values that buffs change (Cur...) begin again without any
// buff.
void Avatar::UpdateAtribValues() {
  const AvatarInst* inst = MyInst();
  if (!inst || !m_local_data) return;
  MaxNu = m_local_data->MaxNu;
  ShootDistance = m_local_data->ShootDistance;
  for (const PrimaryValue& each : PrimaryValues) this->*each.Value = inst->GetAttribValueByType(each.Type);
  for (const FightingValue& each : FightingValues) this->*each.Value = (inst->*each.OfRecord)();
  for (const EquipInst* piece : inst->EquipInstList()) AddEquipValues(*piece);

  // All players fight against the same boss of an activity, so its HP come from the activity's record.
  const ActivityInst* activity = BattleManager::Instance ? BattleManager::Instance->MyActivityInst() : nullptr;
  if (activity && Team != AttackingTeam && MyAvatarType() == AvatarType::Boss)
    HP = static_cast<float>(activity->TotalScore);

  for (const FightingValue& each : FightingValues) {
    if (each.Current) this->*each.Current = this->*each.Value;
  }
  SetCurMP(0);
  SetCurFood(m_local_data->StartFood);
  OnAvatarAttribChange(*this);
}

// Adds the values of one piece of equipment, which grow with its grade.
void Avatar::AddEquipValues(const EquipInst& piece) {
  const EquipData* row = piece.MyData();
  if (!row || row->GradeGrowthID <= 0) return;  // there is no row 0, and the search for it would look for a file
  const EquipGradeGrowthData* growth = DataBank().GetEquipGradeGrowthData(row->GradeGrowthID);
  if (!growth) return;
  const auto grades = static_cast<float>(piece.Grade) - 1;
  for (const PrimaryValue& each : PrimaryValues) {
    this->*each.Value += row->Get1stAttribValueByType(each.Type) + growth->Get1stAttribValueByType(each.Type) * grades;
  }
  for (const FightingValue& each : FightingValues) {
    if (row->*each.OfRow > 0) this->*each.Value += row->*each.OfRow + growth->*each.OfRow * grades;
  }
}

// Gives the avatar the buff of its race if the tribe's formation has at least two avatars of that race.
void Avatar::AddRaceBuff() {
  const ZhongzhuManage::Race* race = ZhongzhuManage::FindRace(ProtoID);
  const TribeInst* tribe =
      Team == AttackingTeam || Team == DefendingTeam ? BattleManager::Instance->TribeInstList[Team] : nullptr;
  if (!race || !tribe) return;
  const auto is_same_race = [race](const PositionInst* position) {
    return position->MyAvatarInst() && race->Has(position->MyAvatarInst()->ProtoID);
  };
  const auto formation = tribe->GetGroupPositions(tribe->CurFormationID, AvatarType::None);
  if (std::ranges::count_if(formation, is_same_race) >= 2) AddBuff(race->BuffID, nullptr, TargetType::Friend);
}

bool Avatar::CanHitAir() const {
  if (NoDamageSkill || !m_local_data) return false;
  return (m_local_data->LongShot && m_local_data->RangeMin <= 0) || m_local_data->Flying;
}

// Restores food, HP and mana in battle. During a rage no food is restored; this also ends the rage when its time is
// over. CurHPRecover and CurMPRecover are in hundredths of a point per second.
void Avatar::Recover(float seconds) {
  if (m_cur_rage_state) {
    RageTime -= seconds;
    if (RageTime <= 0) TryChangeRageState(/*to_rage=*/false);
  } else if (CurFoodRecover > 0 && m_cur_food < MaxFood) {
    SetCurFood(m_cur_food + CurFoodRecover * BattleManager::Instance->CurFoodRecRate() * seconds);
  }
  if (CurHPRecover > 0 && CurHP() < MaxHP) Heal(CurHPRecover / 100 * seconds);
  if (CurMPRecover > 0 && m_cur_mp < MaxMP) SetCurMP(m_cur_mp + CurMPRecover / 100 * seconds);
}

void Avatar::SetCurMP(float value) { m_cur_mp = std::max(std::min(value, MaxMP), 0.0f); }

bool Avatar::UseMP(float mp) {
  if (mp > m_cur_mp) return false;
  if (mp > 0) SetCurMP(m_cur_mp - mp);
  return true;
}

void Avatar::SetCurFood(float value) {
  m_cur_food = std::max(std::min(value, MaxFood), 0.0f);
  if (IsHero() && !OnlyForDisp && BattleManager::Instance) BattleManager::Instance->UpdateFoodBar(Team);
}

bool Avatar::AddFood(float food) {
  if (m_cur_food >= MaxFood) return false;
  SetCurFood(m_cur_food + food);
  return true;
}

bool Avatar::UseFood(float food) {
  if (food > m_cur_food) return false;
  if (food > 0) SetCurFood(m_cur_food - food);
  return true;
}

void Avatar::AddNu(float nums) {
  if (CurNu >= MaxNu || IsInRage() || IsDead()) return;
  CurNu = std::min(CurNu + nums, MaxNu);
  OnAvatarChangeNu(*this, CurNu >= MaxNu);
}

bool Avatar::UseNu(float nums) {
  if (nums > CurNu) return false;
  CurNu -= nums;
  OnAvatarChangeNu(*this, /*full=*/false);
  return true;
}

// Starts the rage, which costs all fury, or ends it. Returns false if that is not possible now. During a manual attack
// the avatar is out of control; then the state machine enters the new state at the end of the attack.
bool Avatar::TryChangeRageState(bool to_rage) {
  const bool is_attacking = CurActStateMachine.IsIn(ManualAttackState) && CurLiveStateMachine.IsIn(OutofControlState);
  const State* present = is_attacking ? CurLiveStateMachine.PrevState : CurLiveStateMachine.CurState();
  const State* expected = to_rage ? &NormalState : &RageState;
  if (present != expected) return false;
  if (to_rage && (!m_local_data || !UseNu(MaxNu))) return false;
  if (to_rage) RageTime = m_local_data->RageDuration;
  const State& next = to_rage ? RageState : NormalState;
  if (is_attacking) {
    CurLiveStateMachine.PrevState = &next;
  } else {
    CurLiveStateMachine.ChangeState(next);
  }
  m_cur_rage_state = to_rage;
  OnAvatarChangeRageState(*this, to_rage);
  return true;
}
