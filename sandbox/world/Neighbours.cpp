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
#include "sandbox/world/FightSimulation.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

bool IsSettled(const TribeInst& tribe) {
  const auto is_open_lesson = [](const MissionInst& each) {
    return each.MyData()->IsNewbieAce() && each.MyStep() != MissionStep::Finished;
  };
  return !CommonManager::IsToday(tribe.CreateTime()) && !tribe.FindChild<MissionInst>(is_open_lesson);
}

// --- attacks ---

const TribeInst& DrawRival(const TribeInst& tribe) {
  std::vector<TribeInst*> rivals(Neighbours().rbegin(), Neighbours().rend());
  std::ranges::stable_sort(rivals, {}, [&tribe](const TribeInst* each) { return std::abs(each->Grade - tribe.Grade); });
  rivals.resize(2);
  return *DrawFrom(rivals);
}

// Creates the report of an attack on the tribe, as if the battle had taken place some hours ago.
CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost) {
  constexpr float Hour = 3600;
  CombatInst& combat = CreateRecord<CombatInst>(attacker.ID, 0);
  combat.CombatTypeValue = CombatType::Island;
  combat.TargetTribeInstID = tribe.ID;
  combat.MyTribeName = attacker.Name;
  combat.TargetTribeName = tribe.Name;
  combat.StartTimeOA = CommonManager::SecondsFromNow(-hours_ago * Hour);
  MarkAsUnseen(combat);
  combat.TotalTime = seconds;
  combat.AttackWin = is_lost;
  combat.FinishStars = is_lost ? 1 : 0;
  CombatInfo::UpdateInst(combat);
  tribe.AddClientCombatInstList(combat);
  return combat;
}

namespace {

double HoursSince(double date) { return 24 * (CommonManager::CurDateTimeOA() - date); }

// For each tribe: when one of its friends has last begun a hunt.
Persistent<std::map<int, double>> last_hunts("HuntsOfFriends");
Persistent<std::map<int, int>> defences("DefencesInARow");  // for each tribe: how many attacks in a row have failed

// The attackers take a twentieth of the coins and the wood, but at most 100 of each for each grade of the tribe.
void Plunder(TribeInst& tribe, CombatInst& combat) {
  constexpr int Divisor = 20, MaxPerGrade = 100;
  const auto loot_of = [&tribe](int stock) { return std::min(stock / Divisor, MaxPerGrade * tribe.Grade); };
  combat.AddRewards(/*is_attacker=*/false, {{CommonManager::MoneyProductID, loot_of(tribe.Money())},
                                            {CommonManager::WoodsProductID, loot_of(tribe.Woods())}});
  tribe.UseStorage(combat.GetTargetRewards(), DiamondEventType::IslandBattle);
}

}  // namespace

// Simulates an attack by a neighbour while the player was away. Beginners are not attacked, and nobody is after a short
// absence or soon after the last attack.
void SimulateAttackDuringAbsence(TribeInst& tribe) {
  constexpr double MinHoursAway = 5, MaxHoursAgo = 20, HoursBetweenAttacks = 66;
  constexpr int DiamondsForDefence = 5, MoreAttackersEachTime = 4;
  const double hours_away = HoursSince(tribe.LastOfflineTimeOA);
  const auto& reports = tribe.IslandCombatInstList;
  const auto last =
      std::find_if(reports.rbegin(), reports.rend(), [](const CombatInst* each) { return each->IsPVP(); });
  const bool was_attacked_recently = last != reports.rend() && HoursSince((*last)->StartTimeOA) < HoursBetweenAttacks;
  if (!IsSettled(tribe) || hours_away < MinHoursAway || was_attacked_recently) return;

  const TribeInst& rival = DrawRival(tribe);
  // The number begins at -1, so that the first attack has fewer attackers than usual.
  int& defences_in_a_row = defences->try_emplace(tribe.ID, -1).first->second;
  CombatInst& combat =
      ReportAttack(tribe, rival, /*hours_ago=*/std::min(hours_away / 2, MaxHoursAgo), /*seconds=*/0, /*is_lost=*/false);
  const int attackers =
      AttackersNeededFor(rival, tribe) + MoreAttackersEachTime * defences_in_a_row + Dice().Next(-1, 2);
  SimulateFight(combat, std::max(attackers, 1));
  CountDefence(combat);
  tribe.HasBeenAttacked = combat.AttackWin;  // the client shows the main house in ruins
  defences_in_a_row = combat.AttackWin ? 0 : defences_in_a_row + 1;
  if (combat.AttackWin) return Plunder(tribe, combat);
  combat.DefenceDiamonds = DiamondsForDefence;
}

// Prepares the neighbours for attacks: puts their warriors into their formations, and bosses on their pedestals.
// Stronger tribes get stronger bosses.
void GiveNeighboursDefenders() {
  const std::vector<const AvatarData*> bosses = PlayableAvatarsOf(AvatarType::Boss);
  for (TribeInst* tribe : Neighbours()) {
    // In old worlds one neighbour has an empty formation and loses every fight.
    for (const AvatarInst* each : tribe->RecruitedAvatars(AvatarType::Warrior)) tribe->TryAutoAddToPosition(*each);
    for (BuildingInst* pedestal : tribe->FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
      if (pedestal->BindFighterInstID > 0 || bosses.empty()) continue;
      const int rank = std::clamp(tribe->Grade / 4 - 1, 0, static_cast<int>(bosses.size()) - 1);
      const int boss_id = bosses[static_cast<std::size_t>(rank)]->ID;
      const int boss_grade = tribe->Grade / 2;  // because a boss is much stronger than a warrior
      Enlist(*tribe, boss_id, boss_grade);
      if (const AvatarInst* boss = tribe->FindAvatarInstByProtoID(boss_id)) pedestal->ChangeBindFighterID(boss->ID);
    }
  }
}

// --- hunts ---

// Lets a random friend of the tribe begin a hunt, at most once a day. Returns null if no hunt begins.
ActivityInst* BeginHuntOfFriend(const TribeInst& tribe) {
  const auto* hunts = DataBank().ActivityByType.Find(ActivityType::BossTask);
  std::vector<TribeInst*> friends;
  for (const FriendInst* each : tribe.FriendInstList()) {
    if (IsComputerTribe(*each->LikeTribeInst())) friends.push_back(each->LikeTribeInst());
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

// The next three functions let a computer tribe achieve something. They return false if the tribe has everything of
// this kind already.

bool RaiseVIPLevel(TribeInst& tribe) {
  const int old_level = tribe.VIP;
  tribe.PlusVIP(old_level + 1);
  return tribe.VIP > old_level;
}

bool BuyNextHorse(TribeInst& tribe) {
  for (const ProductData* horse : DataBank().GetProductsByType(ProductType::Horse)) {
    if (tribe.ExistsHorse(horse->ID)) continue;
    Grant(tribe, horse->StorageInstList());
    return tribe.BuyHorse(horse->ID, PayWith::Goods);
  }
  return false;
}

// Evolves the first possible piece of the chief's equipment.
bool ImproveEquipment(TribeInst& tribe) {
  const AvatarInst* chief = tribe.MasterAvatarInst();
  for (EquipInst* piece : chief ? chief->EquipInstList() : std::vector<EquipInst*>()) {
    const EquipEvolutionData* next = piece->GetEvolutionData();
    if (!next) continue;
    piece->Grade = std::max(piece->Grade, next->NeedGrade);
    Grant(tribe, next->NeedResources());
    return piece->Evolution(PayWith::Goods);
  }
  return false;
}

// Returns all tribes that the computer plays: the neighbours, then the strangers.
std::vector<TribeInst*> AllComputerTribes() {
  std::vector<TribeInst*> tribes = Ranking(TribeRankType::PK);
  std::erase_if(tribes, [](const TribeInst* each) { return !IsComputerTribe(*each); });
  std::ranges::sort(tribes, {}, &TribeInst::ID);
  return tribes;
}

Persistent<double> last_news("LastNews");

}  // namespace

void UpdateLastVisitsOfNeighbours() {
  constexpr double HalfAnHour = 1800;
  double seconds_ago = 0;
  for (TribeInst* each : AllComputerTribes()) {
    seconds_ago += HalfAnHour;
    each->LastOfflineTimeOA = CommonManager::SecondsFromNow(-seconds_ago);
  }
}

// Gives computer tribes goods and experience, unless they have them already. The amounts are random, but the same in
// each world, because the id of the tribe is the seed.
void GiveNeighboursGoods() {
  constexpr int MoneyPerGrade = 1500, WoodsPerGrade = 500, DiamondsPerGrade = 250;
  for (TribeInst* each : AllComputerTribes()) {
    const TribeGradeExpData* next = each->NextGradeExpData();
    if (each->Exp > 0 || !next) continue;  // the tribe has its goods already
    Random random(each->ID);
    const auto part_of = [&random](int amount) { return random.Next(amount / 2, amount); };
    Grant(*each, {{CommonManager::MoneyProductID, part_of(MoneyPerGrade * each->Grade)},
                  {CommonManager::WoodsProductID, part_of(WoodsPerGrade * each->Grade)},
                  {CommonManager::DiamondProductID, part_of(DiamondsPerGrade * each->Grade)},
                  {CommonManager::TribeExpProductID, part_of(next->NeedExp)}});
  }
}

// Once a day, one computer tribe raises its VIP level, one buys a horse and one improves its equipment. Players read
// about it in the news.
void ImproveNeighboursDaily() {
  if (CommonManager::IsToday(ToDate(*last_news))) return;
  *last_news = CommonManager::CurDateTimeOA();
  const std::vector<TribeInst*> tribes = AllComputerTribes();
  // The first five tribes take turns, until they have achieved everything; then the next five. Otherwise all
  // tribes would buy the same first horse one after the other.
  constexpr std::size_t GroupSize = 5;
  auto turn = static_cast<std::size_t>(*last_news);  // the number of the day, so that another tribe begins each day
  for (const auto achieve : {RaiseVIPLevel, BuyNextHorse, ImproveEquipment}) {
    ++turn;
    for (std::size_t i = 0; i < tribes.size(); ++i) {
      const std::size_t group_begin = i - i % GroupSize, group_size = std::min(GroupSize, tribes.size() - group_begin);
      TribeInst& tribe = *tribes[group_begin + (i + turn) % group_size];
      if (achieve(tribe)) break;
    }
  }
}
