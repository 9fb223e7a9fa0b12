#include "sandbox/world/Neighbours.h"

#include <algorithm>
#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/EquipRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/Skirmish.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

bool IsSettled(const TribeInst& tribe) {
  const auto is_lesson_ahead = [](const MissionInst& each) {
    return each.MyData()->IsNewbieAce() && each.MyStep() != MissionStep::Finished;
  };
  return !CommonManager::IsToday(tribe.CreateTime()) && !tribe.FindChild<MissionInst>(is_lesson_ahead);
}

// --- attacks ---

const TribeInst& DrawRival(const TribeInst& tribe) {
  std::vector<TribeInst*> rivals(Neighbours().rbegin(), Neighbours().rend());
  std::ranges::stable_sort(rivals, {}, [&tribe](const TribeInst* each) { return std::abs(each->Grade - tribe.Grade); });
  rivals.resize(2);
  return *DrawFrom(rivals);
}

CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost) {
  constexpr float Hour = 3600;
  CombatInst& combat = MakeRecord<CombatInst>(attacker.ID, 0);
  combat.CombatTypeValue = CombatType::Island;
  combat.TargetTribeInstID = tribe.ID;
  combat.MyTribeName = attacker.Name;
  combat.TargetTribeName = tribe.Name;
  combat.StartTimeOA = CommonManager::SecondsFromNow(-hours_ago * Hour);
  LeaveUnseen(combat);
  combat.TotalTime = seconds;
  combat.AttackWin = is_lost;
  combat.FinishStars = is_lost ? 1 : 0;
  CombatInfo::UpdateInst(combat);
  tribe.AddClientCombatInstList(combat);
  return combat;
}

namespace {

double HoursSince(double date) { return 24 * (CommonManager::CurDateTimeOA() - date); }

Kept<std::map<int, double>> last_hunts("HuntsOfFriends");  // by the tribe that may join
Kept<std::map<int, int>> defences("DefencesInARow");       // by tribe, since its house has fallen

// A twentieth of the coins and of the wood, up to a hundred of each for a grade of the tribe.
void Plunder(TribeInst& tribe, CombatInst& combat) {
  constexpr int Share = 20, MostForGrade = 100;
  const auto part_of = [&tribe](int stock) { return std::min(stock / Share, MostForGrade * tribe.Grade); };
  combat.AddRewards(false, {{CommonManager::MoneyProductID, part_of(tribe.Money())},
                            {CommonManager::WoodsProductID, part_of(tribe.Woods())}});
  tribe.UseStorage(combat.GetTargetRewards(), DiamondEventType::IslandBattle, combat.ID, 0);
}

}  // namespace

void SufferAttack(TribeInst& tribe) {
  constexpr double ShortestAbsence = 5, LongestAgo = 20, Peace = 66;  // hours
  constexpr int DiamondsForDefence = 5, MoreEachTime = 4;
  const double hours_away = HoursSince(tribe.LastOfflineTimeOA);
  const auto& reports = tribe.IslandCombatInstList;
  const auto last =
      std::find_if(reports.rbegin(), reports.rend(), [](const CombatInst* each) { return each->IsPVP(); });
  const bool has_peace = last != reports.rend() && HoursSince((*last)->StartTimeOA) < Peace;
  if (!IsSettled(tribe) || hours_away < ShortestAbsence || has_peace) return;

  const TribeInst& rival = DrawRival(tribe);
  int& held = defences->try_emplace(tribe.ID, -1).first->second;  // only few come the first time
  CombatInst& combat = ReportAttack(tribe, rival, std::min(hours_away / 2, LongestAgo), 0, false);
  const int attackers = UsualBandOf(rival, tribe) + MoreEachTime * held + Dice().Next(-1, 2);
  ImagineFight(combat, std::max(attackers, 1));
  CountDefence(combat);
  tribe.HasBeenAttacked = combat.AttackWin;  // the great house lies in ruins
  held = combat.AttackWin ? 0 : held + 1;
  if (combat.AttackWin) return Plunder(tribe, combat);
  combat.DefenceDiamonds = DiamondsForDefence;
}

// The stronger the tribe, the stronger its boss.
void GuardNeighbours() {
  const std::vector<const AvatarData*> bosses = OfferedAvatars(AvatarType::Boss);
  for (TribeInst* tribe : Neighbours()) {
    // In older worlds one has left his first formation empty, and whoever challenged him had won.
    for (const AvatarInst* each : tribe->RecruitedAvatars(AvatarType::Warrior)) tribe->TryAutoAddToPosition(*each);
    for (BuildingInst* pedestal : tribe->FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
      if (pedestal->BindFighterInstID > 0 || bosses.empty()) continue;
      const int rank = std::clamp(tribe->Grade / 4 - 1, 0, static_cast<int>(bosses.size()) - 1);
      const int boss_id = bosses[static_cast<std::size_t>(rank)]->ID;
      Enlist(*tribe, boss_id, tribe->Grade / 2);  // he is worth as much as the warriors together
      if (const AvatarInst* boss = tribe->FindAvatarInstByProtoID(boss_id)) pedestal->ChangeBindFighterID(boss->ID);
    }
  }
}

// --- hunts ---

ActivityInst* KeepFriendsHunting(const TribeInst& tribe) {
  const auto* hunts = DataBank().ActivityByType.Find(ActivityType::BossTask);
  std::vector<TribeInst*> friends;
  for (const FriendInst* each : tribe.FriendInstList()) {
    if (IsMadeUp(*each->LikeTribeInst())) friends.push_back(each->LikeTribeInst());
  }
  const bool may_join = hunts && !hunts->empty() && tribe.Grade >= hunts->front().TribeGrade;
  double& last = (*last_hunts)[tribe.ID];
  if (!may_join || friends.empty() || !IsSettled(tribe) || CommonManager::IsToday(ToDate(last))) return nullptr;
  ActivityInst* hunt = BeginHunt(*DrawFrom(friends));
  if (hunt) last = CommonManager::CurDateTimeOA();
  return hunt;
}

// --- news ---

namespace {

// Each is false for a tribe that has reached the last, and leaves it to the next.

bool RisesInVIP(TribeInst& tribe) {
  const int before = tribe.VIP;
  tribe.PlusVIP(before + 1);
  return tribe.VIP > before;
}

bool RidesNewHorse(TribeInst& tribe) {
  for (const ProductData* horse : DataBank().GetProductsByType(ProductType::Horse)) {
    if (tribe.ExistsHorse(horse->ID)) continue;
    Grant(tribe, horse->StorageInstList());
    return tribe.BuyHorse(horse->ID, true);
  }
  return false;
}

bool ForgesBetterPiece(TribeInst& tribe) {
  const AvatarInst* chief = tribe.MasterAvatarInst();
  for (EquipInst* piece : chief ? chief->EquipInstList() : std::vector<EquipInst*>()) {
    const EquipEvolutionData* next = piece->GetEvolutionData();
    if (!next) continue;
    piece->Grade = std::max(piece->Grade, next->NeedGrade);
    Grant(tribe, next->NeedResources());
    return piece->Evolution(true);
  }
  return false;
}

// The neighbours first, and then the strangers.
std::vector<TribeInst*> AllMadeUp() {
  std::vector<TribeInst*> tribes = Ranking(TribeRankType::PK);
  std::erase_if(tribes, [](const TribeInst* each) { return !IsMadeUp(*each); });
  std::ranges::sort(tribes, {}, &TribeInst::ID);
  return tribes;
}

Kept<double> last_news("LastNews");

}  // namespace

void LetNeighboursLookIn() {
  constexpr double HalfAnHour = 1800;
  double away = 0;
  for (TribeInst* each : AllMadeUp()) {
    each->LastOfflineTimeOA = CommonManager::SecondsFromNow(-(away += HalfAnHour));
  }
}

// About what players of that grade have.
void EndowNeighbours() {
  constexpr int MoneyForGrade = 1500, WoodsForGrade = 500, DiamondsForGrade = 250;
  for (TribeInst* each : AllMadeUp()) {
    const TribeGradeExpData* next = each->NextGradeExpData();
    if (each->Exp > 0 || !next) continue;  // it has them already
    Random luck(each->ID);
    const auto share_of = [&luck](int plenty) { return luck.Next(plenty / 2, plenty); };
    Grant(*each, {{CommonManager::MoneyProductID, share_of(MoneyForGrade * each->Grade)},
                  {CommonManager::WoodsProductID, share_of(WoodsForGrade * each->Grade)},
                  {CommonManager::DiamondProductID, share_of(DiamondsForGrade * each->Grade)},
                  {CommonManager::TribeExpProductID, share_of(next->NeedExp)}});
  }
}

void KeepNeighboursInTheNews() {
  if (CommonManager::IsToday(ToDate(*last_news))) return;
  *last_news = CommonManager::CurDateTimeOA();
  const std::vector<TribeInst*> tribes = AllMadeUp();
  // Five take turns until they have it all, as everybody's first horse is the same.
  constexpr std::size_t Circle = 5;
  auto turn = static_cast<std::size_t>(*last_news);
  for (const auto earns : {RisesInVIP, RidesNewHorse, ForgesBetterPiece}) {
    ++turn;
    for (std::size_t i = 0; i < tribes.size(); ++i) {
      const std::size_t begin = i - i % Circle, count = std::min(Circle, tribes.size() - begin);
      if (earns(*tribes[begin + (i + turn) % count])) break;
    }
  }
}
