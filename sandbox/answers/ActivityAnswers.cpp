#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/tasks/CombatInst.h"
#include "platform/base/DateTime.h"
#include "platform/base/Text.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// --- activities ---

// For each tribe, the id of the latest round of the world boss that its client knows.
Persistent<std::map<int, int>> known_boss_rounds("KnownBossRounds");

// Whether a tribe can see an activity: public ones, its own, those of its friends, and those in which it takes part.
bool CanSeeActivity(const TribeInst& tribe, const ActivityInst& activity) {
  const int owner = activity.TribeInstID;
  return owner == 0 || owner == tribe.ID || tribe.IsMyFriend(owner) || activity.GetPlayerInstByTribeInstID(tribe.ID);
}

// Sends the running or the finished activities of one type that the player can see. Only the world boss has a finished
// one to show: the last round.
void ListActivities(TribeRequest& request) {
  const auto [type, finished] = request.Read<int, bool>();
  ActivityInst* last = LastWorldBoss();
  // From now on, PushNewBossRound sends each new round to this client.
  if (type == ActivityType::World && last) known_boss_rounds->try_emplace(request.Tribe.ID, RunningWorldBoss()->ID);
  if (type == ActivityType::BossTask) BeginHuntOfFriend(request.Tribe);  // so that there is a hunt to join
  if (finished) {
    const bool has_last_round = type == ActivityType::World && last;
    return request.Reply(has_last_round ? std::vector{last} : std::vector<ActivityInst*>());
  }
  std::vector<ActivityInst*> running = ActivityInfo::GetActivitiesByType(ActivityType(type));
  std::erase_if(running, [&request](const ActivityInst* each) { return !CanSeeActivity(request.Tribe, *each); });
  request.Reply(running);
}

void GetLastActivity(TribeRequest& request) {
  const auto [type, state, tribe_id] = request.Read<int, int, int>();
  if (type != ActivityType::World) return request.Reply(0);
  request.Reply(state == ActivityState::Finished ? LastWorldBoss() : RunningWorldBoss());
}

void GetActivity(TribeRequest& request) { request.Reply(ActivityInfo::GetInst(request.Read<int>())); }

// Sends the hunts that friends of the player have begun, so that he can help them.
void ListFriendsActivities(TribeRequest& request) {
  const int proto_id = request.Read<int>();
  BeginHuntOfFriend(request.Tribe);
  std::vector<ActivityInst*> activities;
  for (const FriendInst* each : request.Tribe.FriendInstList()) {
    ActivityInst* activity = each->LikeTribeInst()->GetActivitiesByProtoID(proto_id);
    if (activity && activity->State == ActivityState::Started) activities.push_back(activity);
  }
  request.Reply(activities);
}

// Gives the player his reward for a finished activity, which depends on his rank.
void TakeActivityReward(TribeRequest& request) {
  ActivityInst* activity = ActivityInfo::GetInst(request.Read<int>());
  const PlayerInst* player = activity ? FindUnpaidPlayer(*activity, request.Tribe) : nullptr;
  if (!request.ReplySuccess(player)) return;
  const ProductStacks rewards =
      ActivityInfo::GetRewardsByRank(activity->ProtoID, activity->PlayerWin, player->Rank, player->Score);
  activity->FinishDataList.push_back({request.Tribe.ID, request.Tribe.Name});
  Grant(request.Tribe, rewards);
  request.Reply(activity, rewards);
}

// --- players ---

// Sends the latest record of the tribe's participation in an activity of this type.
void GetLastPlayer(TribeRequest& request) {
  const auto [tribe_id, type] = request.Read<int, int>();
  PlayerInst* last = nullptr;
  for (PlayerInst* each : request.Tribe.GetRelateObjList<PlayerInst>()) {
    if (each->MyActivityInst()->Type == type) last = each;
  }
  request.Reply(last);
}

// Lets the player fight the boss of an activity, unless he has fought in too many hunts today.
void JoinActivity(TribeRequest& request) {
  ActivityInst* activity = ActivityInfo::GetInst(request.Read<int>());
  LeaveHunts(request.Tribe);  // ends an earlier fight of the player, so that others can fight that boss
  const bool is_hunt = activity && activity->Type == ActivityType::BossTask;
  const bool may_fight = activity && (!is_hunt || request.Tribe.GetRemainBossTaskCountToday() > 0);
  PlayerInst* player = may_fight ? activity->CreateNewPlayer(request.Tribe.ID, /*set_current=*/true) : nullptr;
  if (!player) return request.Reply(0);
  player->IsLive = true;
  DamageBoss(*activity, 0);  // adds the player to the ranking
  request.Reply(player, AsSeenByOthers(activity->TargetTribeInst()));
}

// Counts an action of the player in an activity, usually damage to the boss.
void ActInActivity(TribeRequest& request) {
  const auto [activity_id, action, value] = request.Read<int, int, int>();
  ActivityInst* activity = ActivityInfo::GetInst(activity_id);
  const bool runs = activity && activity->MyState() == ActivityState::Started;
  PlayerInst* player = runs ? activity->GetPlayerInstByTribeInstID(request.Tribe.ID) : nullptr;
  if (!request.ReplySuccess(player && player->DoPlayerAction(PlayerAction(action), value))) return;
  request.AssumeClientKnowsBalance();
  if (action == PlayerAction::AttackBoss) DamageBossAndPush(request.Server, *activity, *player, value);
}

// --- eggs ---

// Takes the price for breaking eggs, and returns whether the tribe could pay it. The model's function does not return
// that, so the balance is compared before and after.
bool PayForEggs(TribeInst& tribe, int hammer_id, bool use_bomb, bool group, int breaks) {
  const auto current_values = [&] {
    tribe.GetFreeSmallBombCountToday();  // resets the count on a new day
    return std::tuple(tribe.Diamond, tribe.Money(), tribe.GetRemainProductStorage(hammer_id),
                      tribe.LastFreeSmallBombTimeOA, tribe.LastFreeBigBombTimeOA);
  };
  const auto before = current_values();
  tribe.DoBreakEgg(hammer_id, use_bomb, group, breaks);
  return current_values() != before;
}

// The random numbers for eggs are separate from Dice, so that test scripts know which egg contains a warrior.
Persistent<Random> egg_dice("EggDice", Random(1));

// Draws the content of an egg: mostly souls and spirits, sometimes a warrior. Golden eggs cost nine times as much as
// stone eggs, and contain more.
ProductStack DrawFromEgg(bool is_golden) {
  const int chance_of_warrior = is_golden ? 20 : 3;  // percent
  const int factor = is_golden ? 7 : 1;
  const int number = egg_dice->Next(0, 100);
  // Of 100 eggs, about 45 contain souls and 10 contain obsidian. The highest numbers are for warriors, all others for
  // spirits.
  if (number < 45) return {CommonManager::ExpWaterProductID, Dice().Next(2, 7) * factor};
  if (number < 55) return {CommonManager::ObsidianProductID, Dice().Next(1, 3) * factor};
  if (number >= 100 - chance_of_warrior) return {DrawFrom(PlayableAvatarsOf(AvatarType::Warrior))->ID, 1};
  return {DrawFrom(DataBank().GetProductsByType(ProductType::Spirit))->ID, Dice().Next(1, 4) * factor};
}

// Breaks eggs with a hammer and gives the tribe their contents. The number of eggs is Breaks, or ten times as many if
// the request sets `group`.
template <int Breaks>
void BreakEggs(TribeRequest& request) {
  constexpr int EggsPerGroup = 10;
  const auto [hammer_id, use_bomb, group] = request.Read<int, bool, bool>();
  TribeInst& tribe = request.Tribe;
  const ProductData* hammer = DataBank().GetProductData(hammer_id);
  if (!hammer || hammer->MyType() != ProductType::Hammer || !PayForEggs(tribe, hammer_id, use_bomb, group, Breaks))
    return request.Reply(0);
  request.AssumeClientKnowsBalance();
  ProductStacks contents(group ? Breaks * EggsPerGroup : Breaks);
  // The small bomb breaks stone eggs, all other hammers break golden eggs.
  std::ranges::generate(contents, [hammer_id] { return DrawFromEgg(hammer_id != CommonManager::SmallBombProtoID); });
  Grant(tribe, contents);
  const int eggs = static_cast<int>(contents.size());
  Grant(tribe, {{hammer->ResourceID1, hammer->ResourceNum1 * eggs}});  // a fixed reward for each egg
  request.Reply(contents, tribe.FreeBombCountToday, tribe.RemainFreeSmallBombTime(), tribe.RemainFreeBigBombTime());
}

}  // namespace

// Requests about activities, each with the function that answers it.
std::span<const Answer> ActivityAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_ACTIVITY_LIST_BY_TYPE, ListActivities},
      {Id::EVENT_MGS_GET_LAST_ACTIVITYINST, GetLastActivity},
      {Id::EVENT_MGS_GET_ACTIVITY_INST, GetActivity},
      {Id::EVENT_MGS_GET_FRIENDS_ACTIVITYS, ListFriendsActivities},
      {Id::EVENT_MGS_FINISH_ACTIVITY, TakeActivityReward},
      {Id::EVENT_MGS_GET_LAST_PLAYERINST, GetLastPlayer},
      {Id::EVENT_MGS_CREATE_NEW_PLAYER, JoinActivity},
      {Id::EVENT_MGS_DO_PLAYER_ACTION, ActInActivity},
      {Id::EVENT_MGS_DO_BREAK_EGG, BreakEggs<1>, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_DO_BREAK_EGG2, BreakEggs<10>, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_DO_BREAK_EGG3, BreakEggs<100>, Answer::PushChangesAfterReply},
  };
  return answers;
}

// Reduces the boss's hit points, and sends all players of the activity the new number and the attacker's name. If the
// boss is defeated, they also get the result.
void DamageBossAndPush(GameServer& server, ActivityInst& activity, const PlayerInst& attacker, int damage) {
  DamageBoss(activity, damage);
  // If the world boss is defeated, FinishDataList begins with the tribe that has made the last hit.
  if (activity.MyState() == ActivityState::Finished)
    activity.FinishDataList.push_back({attacker.TribeInstID, attacker.PlayerName()});
  for (const PlayerInst* player : activity.PlayerInstList()) {
    const TribeInst& tribe = *player->MyTribeInst();
    constexpr int OneAction = 1, Attack = PlayerAction::AttackBoss;
    server.Push(tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_DATAS, activity.ID, activity.TargetScore, OneAction,
                               attacker.TribeInstID, attacker.PlayerName(), Attack, damage));
    if (activity.PlayerWin) server.Push(tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, &activity));
  }
}

namespace {

// Sends a player the reward for his final rank in an activity by mail.
void PayByMail(GameServer& server, TribeInst& tribe, const ActivityInst& activity, int rank, int score) {
  const ProductStacks rewards = ActivityInfo::GetRewardsByRank(activity.ProtoID, activity.PlayerWin, rank, score);
  if (rewards.empty()) return;
  MailInst& mail = SendMail(tribe, activity.MyData()->Name, FormatText("你排在第{0}名，这是你的奖励。", rank), rewards);
  server.Push(tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{&mail}));
}

void PayForBoss(GameServer& server, TribeInst& tribe, const ActivityInst& round) {
  const PlayerInst* player = round.GetPlayerInstByTribeInstID(tribe.ID);
  if (player && player->Score > 0) PayByMail(server, tribe, round, player->Rank, player->Score);
}

// Sends an activity to all players who can see it.
void PushActivity(GameServer& server, ActivityInst& activity) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    if (CanSeeActivity(*tribe, activity)) server.Push(*tribe, Message(Id::EVENT_MGS_GET_ACTIVITY_INST, &activity));
  }
}

// Tells all players who can see an activity that it is over, and removes it.
void EndActivity(GameServer& server, ActivityInst& activity) {
  activity.State = ActivityState::Finished;
  PushActivity(server, activity);
  ActivityInfo::RemoveInst(activity, true);
}

}  // namespace

// Sends each new round of the world boss to the clients that have asked for the boss before: when the round is created
// and again when it starts. The players of the last round get their rewards by mail.
void PushNewBossRound(GameServer& server) {
  static bool was_waiting = false;
  ActivityInst* round = RunningWorldBoss();
  const bool is_waiting = round && round->MyState() == ActivityState::None;
  const bool has_started = was_waiting && !is_waiting;
  was_waiting = is_waiting;
  for (TribeInst* tribe : server.TribesOnline()) {
    const auto known = known_boss_rounds->find(tribe->ID);
    if (known == known_boss_rounds->end()) continue;
    const bool is_new_round = known->second != round->ID;
    if (!is_new_round && !has_started) continue;
    ActivityInst* last = is_new_round ? ActivityInfo::GetInst(known->second) : nullptr;
    for (ActivityInst* each : {last, round}) server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, each));
    if (last) PayForBoss(server, *tribe, *last);
    known->second = round->ID;
  }
}

// While a player fights the world boss, the neighbours take turns attacking it. Each attack causes about a 25th of the
// damage with which the neighbour has begun the round.
void LetNeighboursAttackBoss(GameServer& server) {
  constexpr double SecondsBetweenAttacks = 12;
  static double next_time = 0;
  static std::size_t turn = 0;
  ActivityInst* boss = RunningWorldBoss();
  const auto is_against_boss = [boss](const CombatInst* combat) {
    return combat->MyType() == CombatType::Act && combat->BindID == boss->ID && !combat->IsFinished;
  };
  const auto fights_boss = [&](const TribeInst* tribe) {
    return std::ranges::any_of(tribe->CombatInstList(), is_against_boss);
  };
  const bool is_fought =
      boss && boss->MyState() == ActivityState::Started && std::ranges::any_of(server.TribesOnline(), fights_boss);
  const double now = Clock::SecondsSinceStart();
  // The first attack comes some time after the player has begun.
  if (!is_fought) next_time = now + SecondsBetweenAttacks;
  if (now < next_time) return;
  next_time = now + SecondsBetweenAttacks;
  const TribeInst& neighbour = *Neighbours()[turn % Neighbours().size()];
  ++turn;
  PlayerInst* attacker = boss->GetPlayerInstByTribeInstID(neighbour.ID);
  const int damage = boss->TotalScore / 12'500 * neighbour.Grade;
  if (attacker && attacker->DoPlayerAction(PlayerAction::AttackBoss, damage))
    DamageBossAndPush(server, *boss, *attacker, damage);
}

// Removes the hunts that are over. Players who have not taken their reward yet get it by mail.
void EndFinishedHunts(GameServer& server) {
  for (ActivityInst* hunt : ActivityInfo::GetActivitiesByType(ActivityType::BossTask)) {
    if (!IsHuntOver(*hunt)) continue;
    for (TribeInst* tribe : server.Tribes()) {
      if (const PlayerInst* player = FindUnpaidPlayer(*hunt, *tribe))
        PayByMail(server, *tribe, *hunt, player->Rank, player->Score);
    }
    EndActivity(server, *hunt);
    // If this hunt lasted until after midnight, it kept the friend from beginning the next one. So that may begin now.
    for (const TribeInst* tribe : server.TribesOnline()) {
      if (ActivityInst* next = BeginHuntOfFriend(*tribe)) PushActivity(server, *next);
    }
  }
}

// Ends the contests of a tribe's first week when their time is over. The reward depends on the rank at the end, and is
// sent by mail.
void EndFinishedContests(GameServer& server) {
  const std::pair<ActivityType, TribeRankType> kinds[] = {{ActivityType::GradeRank, TribeRankType::Grade},
                                                          {ActivityType::PointRank, TribeRankType::BattlePoint}};
  for (const auto& [type, measure] : kinds) {
    for (ActivityInst* contest : ActivityInfo::GetActivitiesByType(type)) {
      if (contest->RemainTime() > 0) continue;
      TribeInst& tribe = *contest->MyTribeInst();
      PayByMail(server, tribe, *contest, RankOf(tribe, measure), 0);
      EndActivity(server, *contest);
    }
  }
}
