#include "sandbox/world/Tribes.h"

#include <algorithm>
#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/Boss.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/World.h"

namespace {

// How far a new tribe has already come in the game. Players begin with New. The other values are for tests.
enum class Progress {
  New,
  FirstBattleWon,
  HasChief,          // has won its first battle, and has a chief
  Grown,             // has a chief, victories, goods, warriors and upgraded buildings, as after a long game (GrowTribe)
  AtTheEndOfAGrade,  // like Grown, but only one point of experience is missing for the next grade
  AllOfTheSeaWon     // like Grown, but the easy levels of all chapters, all ports and all islands are won
};

// For tests, players whose names begin with these words get an advanced tribe.
Progress ProgressOf(std::string_view name) {
  const std::pair<std::string_view, Progress> prefixes[] = {
      {"prepare", Progress::FirstBattleWon},
      {"young", Progress::HasChief},
      {"guided", Progress::Grown},  // like "grown", but FirstGradeOf gives the tribe a lower grade
      {"grown", Progress::Grown},
      {"rising", Progress::AtTheEndOfAGrade},
      {"sailor", Progress::AllOfTheSeaWon}};
  for (const auto& [prefix, progress] : prefixes) {
    if (name.starts_with(prefix)) return progress;
  }
  return Progress::New;
}

constexpr int FirstComputerAccount = 1'000'000;  // the account ids of players are lower

// All tribes, and separately those that the computer plays: a few neighbours, who attack, help and ask for help, and
// many strangers, who fill the rankings and become fans.
Persistent<std::vector<TribeInst*>> all_tribes("Tribes"), neighbours("Neighbours"), strangers("Strangers");

// Creates the empty places of the tribe's formations.
void AddFormations(const TribeInst& tribe) {
  constexpr int FormationCount = 3;
  const CommonData& common = CommonManager::MyCommonData();
  for (int formation = 0; formation < FormationCount; ++formation) {
    for (const bool for_heroes : {false, true}) {
      for (int place = 0; place < (for_heroes ? common.MaxHeroCount : common.MaxFighterCount); ++place) {
        const int proto_id = PositionInfo::GetPositionProtoID(for_heroes, formation, place);
        PositionInst& position = CreateRecord<PositionInst>(tribe.ID, proto_id);
        position.GroupID = formation;
        position.Position = place;
        PositionInfo::UpdateInst(position);
      }
    }
  }
}

// Creates a tribe with the buildings that the tables define and without avatars. It gets the last rank in the arena.
TribeInst& CreateTribe(int account, const std::string& name, int grade) {
  TribeInst& tribe = *TribeInfo::GenerateTribeInst(account, CommonManager::PlayerTribeProtoID, grade, name,
                                                   /*parent_id=*/0, /*master_id=*/0, /*permanent=*/true);
  // Shortens the name, because clients name a new tribe after its account, whose name may be longer.
  constexpr int MaxNameLength = 16;
  tribe.Name = CommonManager::CheckStringValidate(name, MaxNameLength);
  tribe.Diamond = CommonManager::MyCommonData().InitialTribeDiamonds;
  tribe.Power = tribe.MaxPower();
  all_tribes->push_back(&tribe);
  tribe.SetRankByType(TribeRankType::PK, static_cast<int>(all_tribes->size()));
  AddFormations(tribe);
  RenewOffersOfMarkets(tribe);
  return tribe;
}

// Adds `count` warriors from the list of playable warriors, beginning at the index `first`. After the end of the list,
// continues at its beginning.
void EnlistWarriors(TribeInst& tribe, std::size_t first, std::size_t count) {
  const std::vector<const AvatarData*> warriors = PlayableAvatarsOf(AvatarType::Warrior);
  for (std::size_t i = first; i < first + count; ++i) Enlist(tribe, warriors[i % warriors.size()]->ID, tribe.Grade);
}

// Creates a tribe that the computer plays. Its chief, its warriors and its stars depend on how many tribes there are
// already, so that the tribes differ.
TribeInst& GenerateTribe(const std::string& name, int grade, std::size_t warrior_count) {
  const std::vector<const AvatarData*> heroes = PlayableAvatarsOf(AvatarType::Hero);
  const std::size_t index = all_tribes->size();
  TribeInst& tribe = CreateTribe(FirstComputerAccount + static_cast<int>(index), name, grade);
  tribe.IsOnline = false;
  Enlist(tribe, heroes[index % heroes.size()]->ID, grade)->Name = name;
  EnlistWarriors(tribe, /*first=*/index, warrior_count);
  // The tribe's scores in two rankings: numbers that look random, but are the same in each new world.
  tribe.AddStar(grade * grade % 47 + grade + static_cast<int>(index * 7 % 11));
  tribe.SetIslandAttWinCount(grade % 5 + 1);
  return tribe;
}

// Creates 35 tribes that fill the rankings, the strongest first. Their names are combinations of two words.
void CreateStrangers() {
  int remaining = 35;
  for (const std::string place : {"部落", "湾", "寨", "岛", "营地"}) {
    for (const char* sign : {"飞鱼", "黑曜石", "月牙", "巨浪", "红鹦鹉", "鲸歌", "晨星"}) {
      strangers->push_back(&GenerateTribe(sign + place, 3 + remaining / 10, 3));
      --remaining;
    }
  }
}

// Lets three computer tribes become fans of a new tribe and send it gifts.
void AddFansWithGifts(TribeInst& tribe) {
  constexpr int Gifts = 3;
  int sent = 0;
  for (TribeInst* each : *strangers) {
    if (sent == Gifts) return;
    if (Befriend(*each, tribe) && tribe.GetFansInst(each->ID)->SendGift()) ++sent;
  }
}

// Lets the tribe win the first task that has this type and event, and the tasks that lead to it. Returns null if there
// is no such task.
TaskInst* WinFirstOf(TribeInst& tribe, TaskType type, TaskEventType event) {
  for (const TaskData* row : DataBank().GetTasksByType(type)) {
    if (row->MyEventType() == event) return &WinWithParents(tribe, *row);
  }
  return nullptr;
}

// Lets a computer tribe ask all players to fill one box for the merchant in its port.
void AskForGoods(TribeInst& tribe) {
  TaskInst* port = WinFirstOf(tribe, TaskType::Port, TaskEventType::Carrier);
  if (!port) return;
  BeginPortEvent(*port);        // a merchant will come after some time
  port->SetRemainTime(0);       // ends that time now, because tribes can only ask for help while the merchant is there
  port->CheckPortEventState();  // lets the merchant arrive
  CallForHelp(*port->BoxInstList().front(), /*to_world=*/true, /*use_diamond=*/false);
}

// Lets a computer tribe ask all players for help with a level.
void AskForFighters(TribeInst& tribe) {
  if (TaskInst* level = WinFirstOf(tribe, TaskType::Battle, TaskEventType::Explorer))
    CallForHelp(*level, /*to_world=*/true, /*use_diamond=*/false);
}

// For each tribe, the date when one of its calls for help was last answered.
Persistent<std::map<int, double>> last_helped("LastHelped");

// Whether a computer tribe may call for help: it has no open call, and got its last help at least four hours ago.
bool MayAsk(TribeInst& tribe) {
  constexpr double HoursBetweenCalls = 4;
  const bool is_asking =
      std::ranges::any_of(tribe.GetShareList(ShareType::None, ShareAudience::Any),
                          [](const ShareInst* call) { return call->MyState() == ShareState::Running; });
  // The absolute value, in case the clock was set back.
  const double hours = 24 * std::abs(CommonManager::CurDateTimeOA() - (*last_helped)[tribe.ID]);
  return !is_asking && hours >= HoursBetweenCalls;
}

Tutorial TutorialFor(Progress progress) {
  if (progress >= Progress::Grown) return Tutorial::Done;
  if (progress >= Progress::HasChief) return Tutorial::LeftOut;
  return Tutorial::Ahead;
}

// Returns the grade of a new tribe. For tests, a name that begins with certain words gives the tribe a higher grade.
int FirstGradeOf(std::string_view name) {
  if (name.starts_with("guided")) return 10;  // the highest grade at which the guide hand appears without being asked
  return ProgressOf(name) >= Progress::Grown ? 12 : 1;
}

void SendWelcomeMail(TribeInst& tribe) {
  // "Welcome to the island", "A small gift. May your tribe flourish!"
  SendMail(tribe, "欢迎来到海岛", "一点心意，祝你的部落人丁兴旺。",
           {{CommonManager::DiamondProductID, 50}, {CommonManager::WoodsProductID, 200}});
}

}  // namespace

// Creates the tribe of a new player. Some steps depend on earlier ones, so their order matters.
TribeInst* FoundTribe(int account, const std::string& name) {
  const Progress progress = ProgressOf(name);  // for tests, some names get an advanced tribe
  const bool is_grown = progress >= Progress::Grown;
  TribeInst& tribe = CreateTribe(account, name, FirstGradeOf(name));
  if (progress >= Progress::HasChief) Enlist(tribe, CommonManager::ChiefProtoID, tribe.Grade);
  if (!is_grown) EnlistWarriors(tribe, /*first=*/0, /*count=*/2);  // a grown tribe gets its warriors from GrowTribe
  if (progress >= Progress::FirstBattleWon) {
    WinTask(tribe, *DataBank().TaskDB.Find(CommonManager::FirstTaskProtoID), /*stars=*/1);
  }
  OpenTasks(tribe);
  BeginMissions(tribe, TutorialFor(progress));
  EnterContests(tribe);
  SendWelcomeMail(tribe);
  if (is_grown) GrowTribe(tribe);
  AddFansWithGifts(tribe);
  if (progress == Progress::AtTheEndOfAGrade) {
    const int missing_exp = tribe.NextGradeExpData()->NeedExp - tribe.Exp;
    tribe.DoAddExp(missing_exp - 1);
  }
  if (progress == Progress::AllOfTheSeaWon) {
    WinWholeSeaMap(tribe);
    TribeInst& hunter = *Neighbours().back();
    Befriend(tribe, hunter);  // so that the player can take part in the hunt
    BeginHunt(hunter);
  }
  PlaceOrdersOfWarriors(tribe);  // the tribe's warriors order goods from the player
  OpenFollowingMissions(tribe);
  return &tribe;
}

// Creates the tribes that the computer plays: the neighbours, the strongest first, and then the strangers.
void CreateComputerTribes() {
  const std::pair<const char*, int> names_and_grades[] = {
      {"火山之子", 14}, {"珊瑚部落", 12}, {"椰风寨", 10}, {"海龟湾", 8}, {"小贝壳", 6}};
  for (const auto& [name, grade] : names_and_grades) {
    TribeInst& neighbour = GenerateTribe(name, grade, /*warrior_count=*/4);
    neighbours->push_back(&neighbour);
    UpgradeAllBuildings(neighbour);
  }
  CreateStrangers();
  LetNeighboursCallForHelp();
  // The strongest neighbour holds the throne of an explorers' island from the start.
  if (TaskInst* island = WinFirstOf(*Neighbours()[0], TaskType::Island, TaskEventType::Explorer))
    ThroneInfo::AddTaskInstToThrone(*island, /*be_throne=*/true);
}

const std::vector<TribeInst*>& Neighbours() { return *neighbours; }

bool IsComputerTribe(const TribeInst& tribe) { return tribe.AccountID >= FirstComputerAccount; }

void LetNeighboursCallForHelp() {
  if (MayAsk(*Neighbours()[0])) AskForFighters(*Neighbours()[0]);
  if (MayAsk(*Neighbours()[1])) AskForGoods(*Neighbours()[1]);
}

// Returns a call for help from the tribe `asker` that no player has answered in time, or null.
ShareInst* FindCallToAnswer(const TribeInst& asker) {
  // Seconds after which a computer tribe may answer a call. If other players are online, they get more time to answer
  // first.
  constexpr float ShortDelay = 60, DelayForPlayers = 300;
  const auto is_other_player_online = [&asker](const TribeInst* each) { return each != &asker && each->IsOnline; };
  const float delay = std::ranges::any_of(*all_tribes, is_other_player_online) ? DelayForPlayers : ShortDelay;
  for (const RecordPtr<ShareInst>& call : asker.ShareInstList) {
    const float age = CommonManager::CompareDateTime(call->CreateTime());
    // A call may be answered after `delay` seconds, or after half of its life time if that is shorter.
    if (call->MyState() == ShareState::Running && age >= std::min(delay, call->LifeTime / 2)) return call;
  }
  return nullptr;
}

// Lets the tribe `helper` answer another tribe's call for help: fills a merchant's box, or wins a level for that tribe.
void AnswerCall(TribeInst& helper, ShareInst& call) {
  if (call.MyState() == ShareState::Finished) return;
  const bool is_for_box = call.MyType() == ShareType::PortCarrier;
  BoxInst* box = is_for_box ? BoxInfo::GetInst(call.ProtoID) : nullptr;  // for a box, ProtoID is the id of the box
  TaskInst* level = call.MyTaskInst();
  if (box) {
    box->ChangeFinishTribe(helper.ID);
    box->ChangeState(BoxState::Finish);
  } else if (level && level->MyState() == TaskState::HelpMe) {
    level->State = TaskState::None;  // no longer waits for help
    WinTask(*level->MyTribeInst(), *level->MyData(), /*stars=*/1);
  }
  call.FinishTribeInstID = helper.ID;
  call.ChangeState(ShareState::Finished);
  ShareInfo::RemoveFromWorldDB(call);  // removes it from the list of calls that all players see
  helper.AddFinishHelpMeCount();
  // Stores when the calling tribe got help. If the computer plays this tribe, it waits some hours before it calls for
  // help again (see MayAsk).
  (*last_helped)[call.TribeInstID] = CommonManager::CurDateTimeOA();
}

// Returns the tribe's score in a ranking, such as its number of stars.
int RankingValueOf(const TribeInst& tribe, TribeRankType rtype) {
  switch (rtype) {
    case TribeRankType::Star:
      return tribe.Star;
    case TribeRankType::Island:
      // For a player, the number of islands that he holds now. Computer tribes have no islands of their own, so for
      // them the number of victories in fights for islands counts.
      return IsComputerTribe(tribe) ? tribe.IslandAttWinCount() : tribe.GetFreeIslandCount();
    case TribeRankType::Grade:
      return tribe.Grade;
    default:  // the ranking by strength, and the arena
      return tribe.TotalBattlePoint();
  }
}

std::vector<TribeInst*> Ranking(TribeRankType rtype) {
  std::vector<TribeInst*> ranking = *all_tribes;
  std::ranges::stable_sort(ranking, {}, [rtype](const TribeInst* tribe) {
    return rtype == TribeRankType::PK ? tribe->CurRank : -RankingValueOf(*tribe, rtype);
  });
  return ranking;
}

int RankOf(const TribeInst& tribe, TribeRankType rtype) {
  const std::vector<TribeInst*> ranking = Ranking(rtype);
  const auto place = std::ranges::find(ranking, &tribe);
  return place == ranking.end() ? 0 : static_cast<int>(place - ranking.begin()) + 1;
}

// Counts the days on which the player was online. Each new day, computer tribes that are his fans send gifts.
bool BeginDay(TribeInst& tribe) {
  if (CommonManager::IsToday(tribe.LastLoginTime())) return false;  // also on the day on which the tribe was created
  tribe.LastLoginTimeOA = CommonManager::CurDateTimeOA();
  ++tribe.TotalLoginDaysCount;
  for (FansInst* fan : tribe.FansInstList()) {
    if (IsComputerTribe(*fan->FansTribeInst())) fan->SendGift();
  }
  return true;
}

void RecoverPowerOfBosses(const TribeInst& tribe) {
  for (AvatarInst* boss : tribe.RecruitedAvatars(AvatarType::Boss)) Boss::AddRecoveredPower(*boss);
}

// Makes `tribe` a fan of `followed`: `followed` appears in the friend list of `tribe`, and `tribe` in the fan list of
// `followed`.
bool Befriend(TribeInst& tribe, TribeInst& followed) {
  if (&tribe == &followed) return false;
  FriendInst* friendship = tribe.AddFriend(followed.ID);
  if (!friendship) return false;  // `tribe` has too many friends, or `followed` is one of them already
  friendship->TheName = followed.Name;
  friendship->TheGrade = followed.Grade;
  FansInst& fan = *followed.GetFansInst(tribe.ID);  // not null: AddFriend has created a FriendInst and a FansInst
  fan.TheName = tribe.Name;
  fan.TheGrade = tribe.Grade;
  return true;
}

// Creates a mail from the server to a tribe. It can contain gifts.
MailInst& SendMail(TribeInst& to, const std::string& title, const std::string& content, const ProductStacks& gifts) {
  MailInst& mail = CreateRecord<MailInst>(to.ID, /*proto_id=*/0);
  mail.FromTribeInstID = -1;   // not from a player
  mail.FromName = "海岛信使";  // "The messenger of the islands"
  mail.Title = title;
  mail.Content = content;
  mail.CreateTimeOA = CommonManager::CurDateTimeOA();
  SplitStacks(gifts, mail.RewardIDs, mail.RewardNums);
  MailInfo::UpdateInst(mail);
  return mail;
}

void ExchangeRebirthStones(TribeInst& tribe) {
  constexpr int Stone = CommonManager::RebirthProductID;
  const int count = tribe.GetRemainProductStorage(Stone);
  if (count == 0 || !tribe.UseStorage(Stone, count, DiamondEventType::GMAdd)) return;
  const ProductStack price = CombatInst::GetHeroRespawnResource();
  SendMail(tribe, "转生石换成了钻石",
           FormatText("英雄倒下以后，现在用钻石就能让他站起来。你留着的{0}颗转生石，都按原价换成了钻石。", count),
           {{price.ProtoID, MultiplySaturating(count, price.Count)}});
}
