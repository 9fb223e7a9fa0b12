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

// The last fight against the world boss that each player knows of. Keys are ids of tribes, values are ids of fights.
Persistent<std::map<int, int>> known_boss_rounds("KnownBossRounds");

// Whether a tribe can see an activity: public ones, its own, those of its friends, and those in which it takes part.
bool CanSeeActivity(const TribeInst& tribe, const ActivityInst& activity) {
  const int owner = activity.TribeInstID;
  return owner == 0 || owner == tribe.ID || tribe.IsMyFriend(owner) || activity.GetPlayerInstByTribeInstID(tribe.ID);
}

// Sends the activities of one type that the player can see. If the client asks for finished ones, sends at most the
// last fight against the world boss.
void ListActivities(TribeRequest& request) {
  const auto [type, wants_finished] = request.Read<int, bool>();
  ActivityInst* previous_round = LastWorldBoss();  // null if the game's tables have no world boss
  const bool has_world_boss = previous_round != nullptr;
  const bool is_world_boss = type == ActivityType::World && has_world_boss;
  // From now on, PushNewBossRound sends each new round to this tribe.
  if (is_world_boss) known_boss_rounds->try_emplace(request.Tribe.ID, RunningWorldBoss()->ID);
  // Lets a friend whose tribe the computer plays begin a hunt that the player can join.
  if (type == ActivityType::BossTask) BeginHuntOfFriend(request.Tribe);
  if (wants_finished) {
    return request.Reply(is_world_boss ? std::vector{previous_round} : std::vector<ActivityInst*>());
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

// Sends the hunts that friends of the player have begun, so that he can help them. First lets a friend played by the
// computer begin one, at most once a day.
void ListFriendsActivities(TribeRequest& request) {
  const int kind_of_hunt = request.Read<int>();
  BeginHuntOfFriend(request.Tribe);
  std::vector<ActivityInst*> hunts;
  for (const FriendInst* each : request.Tribe.FriendInstList()) {
    const TribeInst& friendly_tribe = *each->LikeTribeInst();  // the tribe that the player follows
    ActivityInst* hunt = friendly_tribe.GetActivitiesByProtoID(kind_of_hunt);
    if (hunt && hunt->State == ActivityState::Started) hunts.push_back(hunt);
  }
  request.Reply(hunts);
}

// Gives the player his reward for a finished activity.
void TakeActivityReward(TribeRequest& request) {
  ActivityInst* activity = ActivityInfo::GetInst(request.Read<int>());
  const PlayerInst* player = activity ? FindPlayerWithoutReward(*activity, request.Tribe) : nullptr;
  const bool has_reward = player != nullptr;
  if (!request.ReplySuccess(has_reward)) return;
  const ProductStacks rewards =
      ActivityInfo::GetRewardsByRank(activity->ProtoID, activity->PlayerWin, player->Rank, player->Score);
  activity->FinishDataList.push_back({request.Tribe.ID, request.Tribe.Name});  // notes that this tribe has its reward
  Grant(request.Tribe, rewards);
  request.Reply(activity, rewards);
}

// --- players ---

// Sends the latest record of the tribe's participation in an activity of the requested type.
void GetLastPlayer(TribeRequest& request) {
  const auto [tribe_id, type] = request.Read<int, int>();
  PlayerInst* last = nullptr;
  for (PlayerInst* each : request.Tribe.GetRelateObjList<PlayerInst>()) {
    if (each->MyActivityInst()->Type == type) last = each;
  }
  request.Reply(last);
}

// Lets the player fight the boss of an activity: the world boss, or the boss of a hunt.
void JoinActivity(TribeRequest& request) {
  ActivityInst* activity = ActivityInfo::GetInst(request.Read<int>());
  LeaveHunts(request.Tribe);  // lets other players fight the boss of the player's last hunt
  if (!activity) return request.ReplyNone();
  const bool is_hunt = activity->Type == ActivityType::BossTask;
  if (is_hunt && request.Tribe.GetRemainBossTaskCountToday() <= 0) return request.ReplyNone();
  PlayerInst* player = activity->CreateNewPlayer(request.Tribe.ID, /*set_current=*/true);
  if (!player) return request.ReplyNone();  // for example because somebody else is fighting this boss
  player->IsLive = true;
  DamageBoss(*activity, /*damage=*/0);  // gives the players of a hunt their ranks before the first hit
  // The boss is the chief of a tribe of his own. The client needs this tribe as the player's opponent in the battle.
  TribeInst* tribe_of_boss = activity->TargetTribeInst();
  request.Reply(player, AsSeenByOthers(tribe_of_boss));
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

// Takes the price for breaking eggs, and returns whether the tribe could pay it.
bool PayForEggs(TribeInst& tribe, int bomb_id, bool use_bomb_from_stock, bool in_groups, int breaks) {
  tribe.GetFreeSmallBombCountToday();  // resets the count on a new day, which must not look like a payment
  const auto means_of_payment = [&] {
    return std::tuple(tribe.Diamond, tribe.Money(), tribe.GetRemainProductStorage(bomb_id),
                      tribe.LastFreeSmallBombTimeOA, tribe.LastFreeBigBombTimeOA);
  };
  const auto before = means_of_payment();  // DoBreakEgg does not return whether the tribe could pay
  tribe.DoBreakEgg(bomb_id, use_bomb_from_stock, in_groups, breaks);  // takes the price if the tribe can pay
  return means_of_payment() != before;
}

// Decides what kind of content each egg has. Each new world begins with the same numbers, so that test scripts know
// what to expect.
Persistent<Random> egg_dice("EggDice", Random(1));

// Chooses the random content of an egg: mostly souls and spirits, sometimes a warrior.
ProductStack DrawFromEgg(bool is_golden) {
  const int chance_of_warrior = is_golden ? 20 : 3;  // percent
  const int factor = is_golden ? 7 : 1;
  const int number = egg_dice->Next(0, 100);  // dice of their own, so that tests know what to expect
  // Of 100 eggs, about 45 contain souls (ExpWater), 10 contain obsidian, and `chance_of_warrior` contain a warrior.
  // All others contain spirits.
  if (number < 45) return {CommonManager::ExpWaterProductID, Dice().Next(2, 7) * factor};
  if (number < 55) return {CommonManager::ObsidianProductID, Dice().Next(1, 3) * factor};
  if (number >= 100 - chance_of_warrior) return {DrawFrom(PlayableAvatarsOf(AvatarType::Warrior))->ID, 1};
  return {DrawFrom(DataBank().GetProductsByType(ProductType::Spirit))->ID, Dice().Next(1, 4) * factor};
}

// The player breaks eggs with a bomb, `breaks` times. Each time breaks one egg, or ten eggs if the request has the flag
// `in_groups`. The tribe gets what the eggs contain.
void BreakEggs(TribeRequest& request, int breaks) {
  constexpr int EggsPerGroup = 10;
  const auto [bomb_id, use_bomb_from_stock, in_groups] = request.Read<int, bool, bool>();
  TribeInst& tribe = request.Tribe;
  const ProductData* bomb = DataBank().GetProductData(bomb_id);
  const bool is_bomb = bomb && bomb->MyType() == ProductType::Hammer;  // bombs have this type
  if (!is_bomb || !PayForEggs(tribe, bomb_id, use_bomb_from_stock, in_groups, breaks)) return request.ReplyNone();
  // The client need not be told that the tribe has paid: when it gets the reply, it subtracts the price itself.
  request.AssumeClientKnowsBalance();

  const int eggs = in_groups ? breaks * EggsPerGroup : breaks;
  const bool are_golden = bomb_id != CommonManager::SmallBombProtoID;  // the small bomb breaks stone eggs
  ProductStacks contents;
  for (int egg = 0; egg < eggs; ++egg) contents.push_back(DrawFromEgg(are_golden));
  Grant(tribe, contents);
  // For bombs, ResourceID1 is no price, but a fixed reward for each egg.
  Grant(tribe, {{bomb->ResourceID1, bomb->ResourceNum1 * eggs}});
  request.Reply(contents, tribe.FreeBombCountToday, tribe.RemainFreeSmallBombTime(), tribe.RemainFreeBigBombTime());
}

void BreakOnce(TribeRequest& request) { BreakEggs(request, 1); }
void Break10Times(TribeRequest& request) { BreakEggs(request, 10); }
void Break100Times(TribeRequest& request) { BreakEggs(request, 100); }

}  // namespace

// Requests about activities and eggs, each with the function that answers it.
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
      {Id::EVENT_MGS_DO_BREAK_EGG, BreakOnce, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_DO_BREAK_EGG2, Break10Times, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_DO_BREAK_EGG3, Break100Times, Answer::PushChangesAfterReply},
  };
  return answers;
}

// Reduces the boss's hit points, and tells everybody who takes part in the activity about the attack.
void DamageBossAndPush(GameServer& server, ActivityInst& activity, const PlayerInst& attacker, int damage) {
  DamageBoss(activity, damage);
  const bool is_world_boss_defeated = activity.MyState() == ActivityState::Finished;  // hunts become Achieved
  // The tribe that has made the last hit becomes the first entry of FinishDataList.
  if (is_world_boss_defeated) activity.FinishDataList.push_back({attacker.TribeInstID, attacker.PlayerName()});
  constexpr int OneAction = 1, Attack = PlayerAction::AttackBoss;  // a message can contain several actions
  for (const PlayerInst* player : activity.PlayerInstList()) {
    const TribeInst& tribe = *player->MyTribeInst();
    // TargetScore is the number of hit points that the boss has left.
    server.Push(tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_DATAS, activity.ID, activity.TargetScore, OneAction,
                               attacker.TribeInstID, attacker.PlayerName(), Attack, damage));
    const bool is_boss_defeated = activity.PlayerWin;  // in a hunt, too
    if (is_boss_defeated) server.Push(tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, &activity));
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

// Sends an activity to all players who are online and can see it.
void PushActivity(GameServer& server, ActivityInst& activity) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    if (CanSeeActivity(*tribe, activity)) server.Push(*tribe, Message(Id::EVENT_MGS_GET_ACTIVITY_INST, &activity));
  }
}

// Ends and removes an activity. Tells all players who are online and can see it.
void EndActivity(GameServer& server, ActivityInst& activity) {
  activity.State = ActivityState::Finished;
  PushActivity(server, activity);
  ActivityInfo::RemoveInst(activity, true);
}

// Whether a player is fighting the world boss now.
bool IsFoughtByPlayer(const GameServer& server, const ActivityInst& boss) {
  if (boss.MyState() != ActivityState::Started) return false;
  const auto is_fight_against_boss = [&boss](const CombatInst* combat) {
    return combat->MyType() == CombatType::Act && combat->BindID == boss.ID && !combat->IsFinished;
  };
  return std::ranges::any_of(server.TribesOnline(), [&](const TribeInst* tribe) {
    return std::ranges::any_of(tribe->CombatInstList(), is_fight_against_boss);
  });
}

}  // namespace

// Tells players that a fight against the world boss has ended or begun. After a fight, also sends rewards to those who
// took part.
void PushNewBossRound(GameServer& server) {
  static bool was_pause = false;
  ActivityInst* round = RunningWorldBoss();  // null if the game has no world boss
  const bool is_pause = round && round->MyState() == ActivityState::None;
  const bool has_pause_ended = was_pause && !is_pause;
  was_pause = is_pause;
  for (TribeInst* tribe : server.TribesOnline()) {
    const auto known_round = known_boss_rounds->find(tribe->ID);
    if (known_round == known_boss_rounds->end()) continue;  // the client has never requested the rounds
    int& known_id = known_round->second;
    const bool is_new_round = known_id != round->ID;
    if (!is_new_round && !has_pause_ended) continue;
    ActivityInst* last_round = is_new_round ? ActivityInfo::GetInst(known_id) : nullptr;
    server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, last_round));
    server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, round));
    if (last_round) PayForBoss(server, *tribe, *last_round);
    known_id = round->ID;
  }
}

// While a player fights the world boss, those neighbours who take part attack it in turn.
void LetNeighboursAttackBoss(GameServer& server) {
  constexpr double SecondsBetweenAttacks = 12;
  constexpr int AttacksToDefeatBoss = 12'500;  // by a neighbour of grade 1; higher grades need fewer
  static double next_attack = 0;
  static std::size_t turn = 0;
  ActivityInst* boss = RunningWorldBoss();
  const bool is_fought = boss && IsFoughtByPlayer(server, *boss);
  const double now = Clock::SecondsSinceStart();
  // While no player is fighting the boss, postpones the next attack.
  if (!is_fought) next_attack = now + SecondsBetweenAttacks;
  if (now < next_attack) return;  // always returns if !is_fought, so `boss` is not null below
  next_attack = now + SecondsBetweenAttacks;
  const TribeInst& neighbour = *Neighbours()[turn % Neighbours().size()];
  ++turn;
  PlayerInst* attacker = boss->GetPlayerInstByTribeInstID(neighbour.ID);
  // TotalScore is the number of hit points with which the boss began.
  const int damage = boss->TotalScore / AttacksToDefeatBoss * neighbour.Grade;
  if (attacker && attacker->DoPlayerAction(PlayerAction::AttackBoss, damage))
    DamageBossAndPush(server, *boss, *attacker, damage);
}

// Removes the hunts that are over. Players who have not taken their reward yet get it by mail.
void EndFinishedHunts(GameServer& server) {
  for (ActivityInst* hunt : ActivityInfo::GetActivitiesByType(ActivityType::BossTask)) {
    if (!IsHuntOver(*hunt)) continue;
    for (TribeInst* tribe : server.Tribes()) {
      if (const PlayerInst* player = FindPlayerWithoutReward(*hunt, *tribe))
        PayByMail(server, *tribe, *hunt, player->Rank, player->Score);
    }
    EndActivity(server, *hunt);
    // Now that this hunt has ended, friends played by the computer may begin new ones.
    for (const TribeInst* tribe : server.TribesOnline()) {
      if (ActivityInst* next = BeginHuntOfFriend(*tribe)) PushActivity(server, *next);
    }
  }
}

// Ends the contests of a tribe's first week when their time is over. The reward depends on the rank at the end, and is
// sent by mail.
void EndFinishedContests(GameServer& server) {
  const std::pair<ActivityType, TribeRankType> contests_and_rankings[] = {
      {ActivityType::GradeRank, TribeRankType::Grade}, {ActivityType::PointRank, TribeRankType::BattlePoint}};
  for (const auto& [type, ranking] : contests_and_rankings) {
    for (ActivityInst* contest : ActivityInfo::GetActivitiesByType(type)) {
      if (contest->RemainTime() > 0) continue;
      TribeInst& tribe = *contest->MyTribeInst();
      PayByMail(server, tribe, *contest, RankOf(tribe, ranking), /*score=*/0);
      EndActivity(server, *contest);
    }
  }
}
