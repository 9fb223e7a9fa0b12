#include "tests/fuzz/UseModel.h"

#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/PlayerInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInfo.h"

namespace {

// Calls functions of an avatar whose values may be damaged. Only crashes matter, so the results are ignored.
void Use(AvatarInst& avatar) {
  avatar.TotalBattlePoint();
  avatar.CurCost();
  avatar.RemainTime();
  avatar.RemainRecoverPowerTime();
  avatar.GetPlusPowerByTime();
  avatar.GetPowerRecoverResources();
  avatar.CanUpgrade(PayWith::Goods);
  avatar.CanPlusStar();
  avatar.CanEvolution(true, true);  // checks the items and the money
  avatar.CanUpgradeSkill(PayWith::Goods);
  for (int slot = 0; slot < AvatarInst::SlotCount; ++slot) avatar.GetProductCountByIndex(slot);
  for (const int skill : avatar.MySkillIDs) avatar.GetSkillGrade(skill);
  for (EquipInst* piece : avatar.EquipInstList())
    piece->CanUpgrade(PayWith::Goods), piece->CanEvolution(PayWith::Goods);
  avatar.AddPower(PayWith::Goods);
  avatar.AddExp(10);
}

// Calls functions of a building whose values may be damaged. Only crashes matter, so the results are ignored.
void Use(BuildingInst& building) {
  building.CurHP();
  building.CurAttack();
  building.RemainTime();
  building.CanFinishUpgradingImmediately();
  building.GetFastUpgradeDiamonds();
  building.QueueNum();
  building.CurInProducingCount();
  building.IsProduceQueueValible();
  building.TryProduceWithMine();
  building.TryStartProduce(CommonManager::CurDateTimeOA());
  building.GetMakupIndexByType(MakeupType(1));
  building.GetRemainFreeRefreshMarketToday();
  for (BoxInst* box : building.BoxInstList()) box->Prices(), box->RemainTime();
  building.StartUpgrade(PayWith::Goods);
}

// Calls functions of a task whose values may be damaged. Only crashes matter, so the results are ignored. Levels and
// ports, for example, are tasks.
void Use(TaskInst& task) {
  task.GetFinishStars();
  task.GetChildTaskCurStars(0);
  task.GetRemainCountToday();
  task.GetLevelResetPrice();
  task.RemainTime();
  task.GetCurGrade();
  task.CheckTaskEventAvalibleNow();
  task.GetForwardResources();
  task.GetFinishBoatRewards();
  task.PortEventFinishRewards();
  task.GetTotalRootStepsByParentIsland();
  task.GetCurShareInstList();
  for (BoxInst* box : task.BoxInstList()) box->Prices(), box->GetTotalProductTime();
  task.CheckPortEventState();
}

// Calls functions of a mission whose values may be damaged. Only crashes matter, so the results are ignored.
void Use(MissionInst& mission) {
  mission.MyName();
  mission.RewardList();
  mission.GetCurRewards(1);  // for the first star
  mission.GetSkipPrice();
  mission.TotalCount();
  mission.CheckMissionStep();
}

// Calls functions of an island whose values may be damaged. Only crashes matter, so the results are ignored.
void Use(IslandInst& island) {
  island.RemainTime();
  island.GetResetIslandRemainTime();
  island.Rewards();
  island.GetBattlePrice();
  island.GetTargetTribeRewards();
  island.GetCurrentTribute();
  island.CheckTargetAvailable();
}

// Calls functions of an activity whose values may be damaged. Only crashes matter, so the results are ignored.
void Use(ActivityInst& activity) {
  activity.RemainTime();
  activity.TargetName();
  for (PlayerInst* player : activity.PlayerInstList()) player->GetRespawnDiamonds(), player->PlayerName();
  ActivityInfo::GetRewardsByRank(activity.ProtoID, activity.PlayerWin, 1, activity.TotalScore);
}

}  // namespace

// Calls functions of the tribe and its records. Only crashes matter, so the results are ignored. Some calls also change
// the tribe.
void UseTribe(TribeInst& tribe) {
  tribe.GetHomeGrade();
  tribe.GetMasterGrade();
  tribe.TotalBattlePoint();
  tribe.Money();
  tribe.MaxPower();
  tribe.RefreshPowerByTime();
  tribe.GetBuyPowerProduct();
  tribe.RemainOnlineRewardTime();
  tribe.GetNextOnlineRewardData();
  tribe.GetTodayCheckInDays();
  tribe.ValidGetVipDailyRewards();
  tribe.ValidMonthlyCardExpiration();
  tribe.GetRemainPKCountToday();
  tribe.RemainPKRankCD();
  tribe.GetRemainFreeBombTime(CommonManager::SmallBombProtoID);
  tribe.GetRemainSendGiftCountToday();
  tribe.GetTotalIslandTribute(CommonManager::MoneyProductID);
  tribe.GetCurBusyBuildingList();
  tribe.GetShareList(ShareType::Port, ShareAudience::Any);
  tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::Warrior);
  for (AvatarInst* each : tribe.AvatarInstList()) Use(*each), tribe.TryAutoAddToPosition(*each);
  for (BuildingInst* each : tribe.BuildingInstList()) Use(*each);
  for (TaskInst* each : tribe.TaskInstList()) Use(*each);
  for (MissionInst* each : tribe.MissionInstList()) Use(*each);
  for (IslandInst* each : tribe.IslandInstList()) Use(*each);
  for (ActivityInst* each : tribe.ActivityInstList()) Use(*each);
  for (OrderInst* each : tribe.OrderInstList()) each->Products(), each->Rewards(), each->RemainDeleteTime();
  for (CombatInst* each : tribe.CombatInstList()) each->GetAttackRewards(), each->GetTargetRewards();
  for (MailInst* each : tribe.MailInstList()) each->ReadMail(false);
  for (FansInst* each : tribe.FansInstList()) each->GetGift();
  for (FriendInst* each : tribe.FriendInstList()) each->SendGift();
  tribe.DoAddExp(100);
}
