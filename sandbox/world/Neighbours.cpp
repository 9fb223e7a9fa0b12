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

// Creates the report of an attack on the tribe. `is_lost` means that the tribe has lost, so the attacker has won.
CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost) {
  constexpr float Hour = 3600;
  constexpr int NoRow = 0;
  CombatInst& combat = CreateRecord<CombatInst>(attacker.ID, NoRow);
  combat.CombatTypeValue = CombatType::Island;
  combat.TargetTribeInstID = tribe.ID;
  combat.MyTribeName = attacker.Name;  // in reports, "my" tribe is the attacker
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

// For each tribe: the date when BeginHuntOfFriend last started a hunt.
Persistent<std::map<int, double>> last_hunts("HuntsOfFriends");
// For each tribe: how strong the next attack on its village is. Begins at -1, for an easy first attack.
Persistent<std::map<int, int>> attack_strengths("DefencesInARow");

// The attackers take some of the tribe's coins and wood. The report contains the amounts.
void Plunder(TribeInst& tribe, CombatInst& report) {
  constexpr int Divisor = 20, MaxPerGrade = 100;
  const auto loot_of = [&tribe](int stock) { return std::min(stock / Divisor, MaxPerGrade * tribe.Grade); };
  report.AddRewards(/*is_attacker=*/false, {{CommonManager::MoneyProductID, loot_of(tribe.Money())},
                                            {CommonManager::WoodsProductID, loot_of(tribe.Woods())}});
  tribe.UseStorage(report.GetTargetRewards(), DiamondEventType::IslandBattle);
}

// Whether the tribe is attacked while its player is away. Beginners are never attacked.
bool IsAttackDue(const TribeInst& tribe) {
  constexpr double MinHoursAway = 5, HoursBetweenAttacks = 66;
  if (!IsSettled(tribe) || HoursSince(tribe.LastOfflineTimeOA) < MinHoursAway) return false;
  const CombatInst* last_attack = nullptr;
  for (const CombatInst* report : tribe.IslandCombatInstList) {
    if (report->IsPVP()) last_attack = report;
  }
  return !last_attack || HoursSince(last_attack->StartTimeOA) >= HoursBetweenAttacks;
}

const AvatarData& BossFor(const TribeInst& tribe, const std::vector<const AvatarData*>& bosses) {
  constexpr int GradesPerBoss = 4;  // every four grades, a tribe gets the next boss of the table
  const int index = std::clamp(tribe.Grade / GradesPerBoss - 1, 0, static_cast<int>(bosses.size()) - 1);
  return *bosses[static_cast<std::size_t>(index)];
}

}  // namespace

// Simulates an attack by a neighbour while the player was away, if it is time for one.
void SimulateAttackDuringAbsence(TribeInst& tribe) {
  if (!IsAttackDue(tribe)) return;
  const TribeInst& rival = DrawRival(tribe);
  // The attack happened halfway through the player's absence, but at most 20 hours ago.
  constexpr double MaxHoursAgo = 20;
  const double hours_ago = std::min(HoursSince(tribe.LastOfflineTimeOA) / 2, MaxHoursAgo);
  // The duration and the result are placeholders, which SimulateFight replaces below.
  CombatInst& combat = ReportAttack(tribe, rival, hours_ago, /*seconds=*/0, /*is_lost=*/false);

  // Each attack that fails makes the next one stronger. The first one is weaker than usual.
  constexpr int AttackersPerPoint = 4, FirstStrength = -1;
  int& strength = attack_strengths->try_emplace(tribe.ID, FirstStrength).first->second;
  const int attackers = AttackersNeededFor(rival, tribe) + AttackersPerPoint * strength + Dice().Next(-1, 2);
  SimulateFight(combat, std::max(attackers, 1));
  CountDefence(combat);
  const bool is_lost = combat.AttackWin;
  tribe.HasBeenAttacked = is_lost;  // the client shows the main house in ruins
  if (is_lost) {
    strength = 0;
    Plunder(tribe, combat);
  } else {
    ++strength;
    combat.DefenceDiamonds = 5;  // the player's reward
  }
}

// Puts the neighbours' warriors into their formations, and bosses on their empty pedestals.
void GiveNeighboursDefenders() {
  const std::vector<const AvatarData*> bosses = PlayableAvatarsOf(AvatarType::Boss);
  for (TribeInst* tribe : Neighbours()) {
    // In worlds that were saved by older versions, a formation can be empty.
    for (const AvatarInst* each : tribe->RecruitedAvatars(AvatarType::Warrior)) tribe->TryAutoAddToPosition(*each);
    for (BuildingInst* pedestal : tribe->FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
      const bool is_empty = pedestal->BindFighterInstID <= 0;
      if (!is_empty || bosses.empty()) continue;
      const int boss_id = BossFor(*tribe, bosses).ID;
      const int boss_grade = tribe->Grade / 2;  // because a boss is much stronger than a warrior
      Enlist(*tribe, boss_id, boss_grade);
      if (const AvatarInst* boss = tribe->FindAvatarInstByProtoID(boss_id)) pedestal->ChangeBindFighterID(boss->ID);
    }
  }
}

// --- hunts ---

// Lets a computer-controlled friend of the player begin a hunt, at most once a day.
ActivityInst* BeginHuntOfFriend(const TribeInst& tribe) {
  const auto* hunts = DataBank().ActivityByType.Find(ActivityType::BossTask);
  const bool is_allowed_to_hunt = hunts && !hunts->empty() && tribe.Grade >= hunts->front().TribeGrade;
  std::vector<TribeInst*> computer_friends;
  for (const FriendInst* each : tribe.FriendInstList()) {
    if (IsComputerTribe(*each->LikeTribeInst())) computer_friends.push_back(each->LikeTribeInst());
  }
  double& time_of_last_hunt = (*last_hunts)[tribe.ID];
  const bool was_today = CommonManager::IsToday(ToDate(time_of_last_hunt));
  // IsSettled is false for beginners: they still play the tutorial, or have begun to play today.
  if (!is_allowed_to_hunt || computer_friends.empty() || !IsSettled(tribe) || was_today) return nullptr;
  ActivityInst* hunt = BeginHunt(*DrawFrom(computer_friends));
  if (hunt) time_of_last_hunt = CommonManager::CurDateTimeOA();
  return hunt;
}

// --- news ---

namespace {

// Each of the next three functions improves one thing of a computer tribe. They return false if nothing was improved.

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

// Improves one piece of the chief's equipment. Returns false if nothing was improved.
bool ImproveEquipment(TribeInst& tribe) {
  const AvatarInst* chief = tribe.MasterAvatarInst();
  if (!chief) return false;
  for (EquipInst* piece : chief->EquipInstList()) {
    const EquipEvolutionData* evolution = piece->GetEvolutionData();
    if (!evolution) continue;
    piece->Grade = std::max(piece->Grade, evolution->NeedGrade);
    Grant(tribe, evolution->NeedResources());  // the price, which Evolution then takes
    return piece->Evolution(PayWith::Goods);
  }
  return false;
}

// Returns all tribes that the computer plays: first the neighbours, who attack and help players, then the strangers.
std::vector<TribeInst*> AllComputerTribes() {
  std::vector<TribeInst*> tribes = Ranking(TribeRankType::PK);
  std::erase_if(tribes, [](const TribeInst* each) { return !IsComputerTribe(*each); });
  std::ranges::sort(tribes, {}, &TribeInst::ID);  // puts the neighbours first: they have the lowest ids
  return tribes;
}

Persistent<double> last_news("LastNews");

// Rotates each group of five tribes by `turn` places. If `turn` is 1, the second tribe of each group comes first.
std::vector<TribeInst*> RotateGroups(const std::vector<TribeInst*>& tribes, std::size_t turn) {
  constexpr std::size_t GroupSize = 5;  // the first group are the neighbours
  std::vector<TribeInst*> ordered;
  for (std::size_t i = 0; i < tribes.size(); ++i) {
    const std::size_t group_begin = i - i % GroupSize;
    const std::size_t group_size = std::min(GroupSize, tribes.size() - group_begin);
    ordered.push_back(tribes[group_begin + (i + turn) % group_size]);
  }
  return ordered;
}

}  // namespace

void UpdateLastVisitsOfNeighbours() {
  constexpr double HalfAnHour = 1800;
  double seconds_ago = 0;
  for (TribeInst* each : AllComputerTribes()) {
    seconds_ago += HalfAnHour;
    each->LastOfflineTimeOA = CommonManager::SecondsFromNow(-seconds_ago);
  }
}

// Gives computer tribes goods and experience, unless they have experience already.
void GiveNeighboursGoods() {
  constexpr int MoneyPerGrade = 1500, WoodsPerGrade = 500, DiamondsPerGrade = 250;
  for (TribeInst* tribe : AllComputerTribes()) {
    const TribeGradeExpData* next_grade = tribe->NextGradeExpData();
    const bool has_experience = tribe->Exp > 0;
    if (has_experience || !next_grade) continue;
    Random random(tribe->ID);  // seeded, so that a tribe gets the same amounts in each new world
    const auto about = [&random](int amount) { return random.Next(amount / 2, amount); };
    Grant(*tribe, {{CommonManager::MoneyProductID, about(MoneyPerGrade * tribe->Grade)},
                   {CommonManager::WoodsProductID, about(WoodsPerGrade * tribe->Grade)},
                   {CommonManager::DiamondProductID, about(DiamondsPerGrade * tribe->Grade)},
                   {CommonManager::TribeExpProductID, about(next_grade->NeedExp)}});
  }
}

// Improves a few computer tribes, at most once a day. Players read about it in the news.
void ImproveNeighboursDaily() {
  if (CommonManager::IsToday(ToDate(*last_news))) return;
  *last_news = CommonManager::CurDateTimeOA();
  const std::vector<TribeInst*> tribes = AllComputerTribes();
  auto turn = static_cast<std::size_t>(*last_news);  // the date in days, so a different tribe comes first each day
  for (const auto improve : {RaiseVIPLevel, BuyNextHorse, ImproveEquipment}) {
    ++turn;
    for (TribeInst* tribe : RotateGroups(tribes, turn)) {
      const bool is_improved = improve(*tribe);
      if (is_improved) break;  // only one tribe gets this improvement today
    }
  }
}
