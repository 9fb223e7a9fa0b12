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

// A basic quality of an avatar, such as its strength.
struct PrimaryValue {
  float Avatar::*Value;
  AttribType Type;
};
constexpr PrimaryValue PrimaryValues[] = {{&Avatar::Physx, AttribType::Physx},
                                          {&Avatar::Strength, AttribType::Stength},
                                          {&Avatar::Intel, AttribType::Intel},
                                          {&Avatar::Agile, AttribType::Agile}};

// A value that fights depend on, such as HP or speed.
struct FightingValue {
  float Avatar::*Value;
  float Avatar::*Current;                 // the copy of Value that buffs may change; null if there is none
  float (AvatarInst::*OfRecord)() const;  // the value in the avatar's record; equipment adds to it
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

// Computes the avatar's values, such as its HP and its speed, from its record and its equipment.
void Avatar::UpdateAtribValues() {
  const AvatarInst* inst = MyInst();
  if (!inst || !m_local_data) return;
  MaxNu = m_local_data->MaxNu;  // the fury that the avatar needs for a rage
  ShootDistance = m_local_data->ShootDistance;
  for (const PrimaryValue& each : PrimaryValues) this->*each.Value = inst->GetAttribValueByType(each.Type);
  // Copies HP, speed and the other FightingValues from the record.
  for (const FightingValue& each : FightingValues) this->*each.Value = (inst->*each.OfRecord)();
  for (const EquipInst* piece : inst->EquipInstList()) AddEquipValues(*piece);

  // The players who take part in an activity share its boss, so the boss's HP come from the activity's record.
  const ActivityInst* activity = BattleManager::Instance ? BattleManager::Instance->MyActivityInst() : nullptr;
  if (activity && Team != AttackingTeam && MyAvatarType() == AvatarType::Boss)
    HP = static_cast<float>(activity->TotalScore);  // TotalScore is the boss's full HP

  // Most fighting values have a copy that buffs change: AttSpeed, for example, has CurAttSpeed. Resets these copies.
  for (const FightingValue& each : FightingValues) {
    if (each.Current) this->*each.Current = this->*each.Value;
  }
  SetCurMP(0);
  SetCurFood(m_local_data->StartFood);
  OnAvatarAttribChange(*this);
}

// Adds the effects of a piece of equipment, which grow with its grade, to the avatar's values.
void Avatar::AddEquipValues(const EquipInst& piece) {
  const EquipData* row = piece.MyData();
  if (!row || row->GradeGrowthID <= 0) return;  // without a growth row, not even the base values are added
  const EquipGradeGrowthData* growth = DataBank().GetEquipGradeGrowthData(row->GradeGrowthID);
  if (!growth) return;
  const auto grades_above_first = static_cast<float>(piece.Grade) - 1;
  for (const PrimaryValue& each : PrimaryValues) {
    this->*each.Value +=
        row->Get1stAttribValueByType(each.Type) + growth->Get1stAttribValueByType(each.Type) * grades_above_first;
  }
  for (const FightingValue& each : FightingValues) {
    // If the piece does not add to this value at its first grade, it does not do so at higher grades either.
    const bool adds_to_value = row->*each.OfRow > 0;
    if (adds_to_value) this->*each.Value += row->*each.OfRow + growth->*each.OfRow * grades_above_first;
  }
}

// Gives the avatar the buff of its race if the tribe's formation has at least two avatars of that race.
void Avatar::AddRaceBuff() {
  constexpr int MinOfOneRace = 2;
  const ZhongzhuManage::Race* race = ZhongzhuManage::FindRace(ProtoID);
  const bool has_tribe = Team == AttackingTeam || Team == DefendingTeam;
  const TribeInst* tribe = has_tribe ? BattleManager::Instance->TribeInstList[Team] : nullptr;
  if (!race || !tribe) return;
  const auto is_of_this_race = [race](const PositionInst* position) {
    const AvatarInst* avatar = position->MyAvatarInst();
    return avatar && race->Has(avatar->ProtoID);
  };
  const auto formation = tribe->GetGroupPositions(tribe->CurFormationID, /*atype=*/AvatarType::None);  // of all types
  if (std::ranges::count_if(formation, is_of_this_race) < MinOfOneRace) return;
  AddBuff(race->BuffID, /*owner_skill=*/nullptr, TargetType::Friend);
}

bool Avatar::CanHitAir() const {
  if (NoDamageSkill || !m_local_data) return false;
  return (m_local_data->LongShot && m_local_data->RangeMin <= 0) || m_local_data->Flying;
}

// Called ten times a second in battle: restores food, HP and mana. During a rage no food is restored; the time of the
// rage runs down instead.
void Avatar::Recover(float seconds) {
  constexpr float PerPoint = 100;  // CurHPRecover and CurMPRecover are in hundredths of a point per second
  if (m_cur_rage_state) {
    RageTime -= seconds;
    if (RageTime <= 0) TryChangeRageState(/*to_rage=*/false);
  } else if (CurFoodRecover > 0 && m_cur_food < MaxFood) {
    SetCurFood(m_cur_food + CurFoodRecover * BattleManager::Instance->CurFoodRecRate() * seconds);
  }
  if (CurHPRecover > 0 && CurHP() < MaxHP) Heal(CurHPRecover / PerPoint * seconds);
  if (CurMPRecover > 0 && m_cur_mp < MaxMP) SetCurMP(m_cur_mp + CurMPRecover / PerPoint * seconds);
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

// Adds fury (Nu), which the avatar collects in battle until it has enough for a rage.
void Avatar::AddNu(float nums) {
  if (CurNu >= MaxNu || IsInRage() || IsDead()) return;
  CurNu = std::min(CurNu + nums, MaxNu);
  OnAvatarChangeNu(*this, CurNu >= MaxNu);
}

// Spends fury (Nu). Returns false, and spends nothing, if the avatar has less than `nums`.
bool Avatar::UseNu(float nums) {
  if (nums > CurNu) return false;
  CurNu -= nums;
  OnAvatarChangeNu(*this, /*full=*/false);
  return true;
}

// Starts the rage, which costs all fury, or ends it. Returns false if that is not possible now.
bool Avatar::TryChangeRageState(bool to_rage) {
  const State& old_state = to_rage ? NormalState : RageState;
  const State& new_state = to_rage ? RageState : NormalState;
  // During a manual attack, the avatar is in OutofControlState. PrevState is the state to which it returns afterwards.
  const bool is_attacking = CurActStateMachine.IsIn(ManualAttackState) && CurLiveStateMachine.IsIn(OutofControlState);
  const State* present_state = is_attacking ? CurLiveStateMachine.PrevState : CurLiveStateMachine.CurState();
  if (present_state != &old_state) return false;

  if (to_rage) {
    const bool has_paid_fury = m_local_data && UseNu(MaxNu);
    if (!has_paid_fury) return false;
    RageTime = m_local_data->RageDuration;
  }
  if (is_attacking) {
    CurLiveStateMachine.PrevState = &new_state;
  } else {
    CurLiveStateMachine.ChangeState(new_state);
  }
  m_cur_rage_state = to_rage;
  OnAvatarChangeRageState(*this, to_rage);
  return true;
}
