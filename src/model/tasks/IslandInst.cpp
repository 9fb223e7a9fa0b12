#include "model/tasks/IslandInst.h"

#include <algorithm>
#include <cmath>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

float IslandInst::WaitToGatherTime() const { return CommonManager::CompareDateTime(LastGatherTime()); }
void IslandInst::SetWaitToGatherTime(float seconds) { LastGatherTimeOA = CommonManager::SecondsFromNow(-seconds); }

float IslandInst::RemainTime() const {
  if (MyType() != IslandType::BOSS) return 0;
  return CommonManager::TimeLeft(static_cast<float>(CommonManager::MyCommonData().BossIslandRefreshTime), CreateTime());
}
void IslandInst::SetRemainTime(float seconds) {
  if (MyType() != IslandType::BOSS) return;
  const auto total = static_cast<float>(CommonManager::MyCommonData().BossIslandRefreshTime);
  CreateTime0A = CommonManager::SecondsFromNow(seconds - total);
}
float IslandInst::GetResetIslandRemainTime() const {
  if (TargetID <= 0) return 0;
  return CommonManager::TimeLeft(static_cast<float>(CommonManager::MyCommonData().ResetIslandTribeTime), CreateTime());
}

TribeInst* IslandInst::TargetTribe() const {
  return MyType() == IslandType::Tribe ? TribeInfo::GetInst(TargetID) : nullptr;
}

// Copies name, grade and sex of the island's holder, so that they are known while the holder's tribe is not loaded.
void IslandInst::RefreshTargetTribeInfo() {
  const TribeInst* target = TargetTribe();
  if (!target) return;
  TribeName = target->Name;
  TribeGrade = target->Grade;
  const AvatarInst* chief = target->MasterAvatarInst();
  const AvatarData* row = chief ? chief->MyData() : nullptr;
  if (row) MasterSex = row->Sex;
}

// Gives the island to a new holder. The id 0 stands for the tribe to which this record belongs.
void IslandInst::SetTargetID(int holder_id, bool was_won_in_battle) {
  if (holder_id == TargetID) return;
  TargetID = holder_id;
  // The tribute starts at 0 again when the island gets a new holder.
  CreateTime0A = LastGatherTimeOA = CommonManager::CurDateTimeOA();
  const bool is_held_by_other_player = TargetTribe() != nullptr;
  if (is_held_by_other_player) {
    RefreshTargetTribeInfo();
    RefreshTargetTribeRewards();
  } else if (TargetID == 0 && was_won_in_battle) {
    CountVictory();
  }
  InitialProductID();
  IslandInfo::OnIslandChangeTarget(*this, TargetID);
  UpdateToDB();
}

// If the number of victories exceeds the island's grade, the grade rises by one, but not above the tribe's grade.
void IslandInst::CountVictory() {
  CombatCount = AddSaturating(CombatCount, 1);
  const TribeInst* owner = MyTribeInst();
  if (owner && Grade < owner->Grade && CombatCount > Grade) ++Grade;
}

namespace {

// Whether the holder of the island is known and still there. A boss leaves after some time.
bool HolderExists(const IslandInst& island) {
  switch (island.MyType()) {
    case IslandType::PVE:
      return DataBank().GetTribeData(island.TargetID) != nullptr;
    case IslandType::BOSS:
      return DataBank().GetTribeData(island.TargetID) && island.RemainTime() > 0;
    default:
      return island.TargetTribe() != nullptr;
  }
}

}  // namespace

// Returns whether an enemy still holds the island. If not, the island belongs to the player's tribe from now on.
bool IslandInst::CheckTargetAvailable() {
  if (TargetID > 0 && HolderExists(*this)) return true;
  TargetID = 0;
  UpdateToDB();
  return false;
}

TribeInst* IslandInst::SearchPKTribe(IfTooEarly if_too_early) {
  const float wait = GetResetIslandRemainTime();
  TribeInst* tribe = MyTribeInst();
  if (if_too_early == IfTooEarly::PayDiamonds && wait >= 1 && tribe) {
    tribe->UseDiamond(CommonManager::ConvertTimeToDiamond(wait), DiamondEventType::IslandSearchPK);
  }
  return nullptr;  // the server chooses the opponent
}

const IslandTributeData* IslandInst::CurIslandTributeData() const { return DataBank().IslandTributeDB.Find(Grade); }

ProductStacks IslandInst::Rewards() const {
  const IslandTributeData* row = CurIslandTributeData();
  return row ? row->RewardList() : MakeStacks(ProductIDs, ProductNums);
}

ProductStack IslandInst::GetBattlePrice() const { return {CommonManager::MoneyProductID, 0}; }

namespace {

// The winner gets a part of the loser's stock, and a reward that grows with the grade of the loser's home.
void AddLoot(ProductStacks& rewards, const TribeInst& loser, int base_money, int base_wood) {
  const CommonData& common = CommonManager::MyCommonData();
  const double growth = std::pow(common.TaskGradeRewardRate, loser.GetHomeGrade());
  const auto loot = [&](int stock, int base_reward) {
    const int part_of_stock = CeilToInt(common.PKLostResourceRate * static_cast<float>(stock));
    return AddSaturating(part_of_stock, CeilToInt(growth * base_reward));
  };
  rewards.push_back({CommonManager::MoneyProductID, loot(loser.Money(), base_money)});
  rewards.push_back({CommonManager::WoodsProductID, loot(loser.Woods(), base_wood)});
}

}  // namespace

// What the player wins by beating the tribe that holds the island: some stars, money and wood.
ProductStacks IslandInst::GetTargetTribeRewards() const {
  const TribeInst* holder = TribeInfo::GetInst(TargetID);
  if (!holder) return {};
  const TribeData* row = holder->MyData();
  const int money = row ? row->Money : 0;
  const int wood = row ? row->Woods : 0;
  ProductStacks rewards = {{CommonManager::StarProductID, CommonManager::MyCommonData().PKAttackWin}};
  const bool is_computer = row && row->MyType() != TribeType::None;
  if (is_computer) {
    if (money > 0) rewards.push_back({CommonManager::MoneyProductID, money});
    if (wood > 0) rewards.push_back({CommonManager::WoodsProductID, wood});
  } else {
    AddLoot(rewards, *holder, money, wood);
  }
  return rewards;
}

void IslandInst::RefreshTargetTribeRewards() {
  SplitStacks(GetTargetTribeRewards(), ProductIDs, ProductNums);
  UpdateToDB();
}

// An island pays its owner no tribute while an opponent holds it.
int IslandInst::GetTributeCountByHours(float hours) const {
  const IslandTributeData* row = CurIslandTributeData();
  if (ProductID <= 0 || TargetID != 0 || !row || !MyTribeInst()) return 0;
  return ToInt(static_cast<float>(row->ProduceCount) * hours);
}

int IslandInst::GetCurrentTribute() const {
  const float max_hours = CommonManager::MyCommonData().MaxIslandTributeHours;
  return GetTributeCountByHours(std::clamp(WaitToGatherTime() / 3600, 0.f, std::max(max_hours, 0.f)));
}

// Collects the tribute that has accumulated. Returns how much.
int IslandInst::GatherTribute() {
  const int tribute = GetCurrentTribute();
  TribeInst* owner = MyTribeInst();
  if (tribute <= 0 || !owner) return 0;
  int added = 0;
  if (ProductID == CommonManager::WoodsProductID) {
    added = owner->AddWoods(tribute, DiamondEventType::IslandTribute);
  } else if (ProductID == CommonManager::MoneyProductID) {
    added = owner->AddMoney(tribute, DiamondEventType::IslandTribute);
  }
  if (added <= 0) return 0;
  LastGatherTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return added;
}

void IslandInst::SetRootPosition(int pos) {
  if (pos == Position) return;
  Position = pos;
  UpdateToDB();
}

// Lets the island pay money as tribute. A server may change that afterwards.
void IslandInst::InitialProductID() {
  if (ProductID == CommonManager::MoneyProductID) return;
  ProductID = CommonManager::MoneyProductID;
  UpdateToDB();
}

bool IslandInfo::UpdateInst(IslandInst& inst) {
  if (!BaseInfo::UpdateInst(inst)) return false;
  inst.RefreshTargetTribeInfo();
  if (inst.Grade == 0) inst.Grade = 1;
  return true;
}

IslandInst* IslandInfo::GenerateIslandInst(int tribe_inst_id, int task_id, int position, IslandType itype) {
  IslandInst* island = CreateNew(task_id, tribe_inst_id);
  island->Type = itype;
  island->Position = position;
  island->UpdateToDB();
  UpdateInst(*island);
  island->InitialProductID();
  return island;
}
