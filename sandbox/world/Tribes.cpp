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
#include "sandbox/world/Kept.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/World.h"

namespace {

// Each has all that the one before has.
enum class Progress { New, FirstBattleWon, HasChief, Grown, AtTheEndOfAGrade, AllOfTheSeaWon };

Progress ProgressOf(std::string_view name) {
  const std::pair<std::string_view, Progress> beginnings[] = {{"prepare", Progress::FirstBattleWon},
                                                              {"young", Progress::HasChief},
                                                              {"guided", Progress::Grown},
                                                              {"grown", Progress::Grown},
                                                              {"rising", Progress::AtTheEndOfAGrade},
                                                              {"sailor", Progress::AllOfTheSeaWon}};
  for (const auto& [beginning, progress] : beginnings) {
    if (name.starts_with(beginning)) return progress;
  }
  return Progress::New;
}

constexpr int FirstMadeUpAccount = 1'000'000;

Kept<std::vector<TribeInst*>> all_tribes("Tribes"), neighbours("Neighbours"), strangers("Strangers");

void AddSeats(const TribeInst& tribe) {
  constexpr int FormationCount = 3;
  const CommonData& common = CommonManager::MyCommonData();
  for (int formation = 0; formation < FormationCount; ++formation) {
    for (const bool for_heroes : {false, true}) {
      for (int place = 0; place < (for_heroes ? common.MaxHeroCount : common.MaxFighterCount); ++place) {
        auto& seat = MakeRecord<PositionInst>(tribe.ID, PositionInfo::GetPositionProtoID(for_heroes, formation, place));
        seat.GroupID = formation;
        seat.Position = place;
        PositionInfo::UpdateInst(seat);
      }
    }
  }
}

// The village as the tables describe it, with empty seats, at the end of the arena's list.
TribeInst& Settle(int account, const std::string& name, int grade) {
  TribeInst& tribe = *TribeInfo::GenerateTribeInst(account, CommonManager::PlayerTribeProtoID, grade, name, 0, 0, true);
  tribe.Name = CommonManager::CheckStringValidate(name, 16);  // named after its account, it is longer than one may type
  tribe.Diamond = CommonManager::MyCommonData().InitialTribeDiamonds;
  tribe.Power = tribe.MaxPower();
  all_tribes->push_back(&tribe);
  tribe.SetRankByType(TribeRankType::PK, static_cast<int>(all_tribes->size()));
  AddSeats(tribe);
  StockMarkets(tribe);
  return tribe;
}

void EnlistNextWarriors(TribeInst& tribe, std::size_t first, std::size_t count) {
  const std::vector<const AvatarData*> warriors = OfferedAvatars(AvatarType::Warrior);
  for (std::size_t i = first; i < first + count; ++i) Enlist(tribe, warriors[i % warriors.size()]->ID, tribe.Grade);
}

TribeInst& MakeUpTribe(const std::string& name, int grade, std::size_t warriors) {
  const std::vector<const AvatarData*> heroes = OfferedAvatars(AvatarType::Hero);
  const std::size_t index = all_tribes->size();
  TribeInst& tribe = Settle(FirstMadeUpAccount + static_cast<int>(index), name, grade);
  tribe.IsOnline = false;
  Enlist(tribe, heroes[index % heroes.size()]->ID, grade)->Name = name;
  EnlistNextWarriors(tribe, index, warriors);
  tribe.AddStar(grade * grade % 47 + grade + static_cast<int>(index * 7 % 11));
  tribe.SetIslandAttWinCount(grade % 5 + 1);
  return tribe;
}

// They fill the rank lists beyond their thirty rows, ever weaker.
void FoundStrangers() {
  int left = 35;
  for (const std::string place : {"部落", "湾", "寨", "岛", "营地"}) {
    for (const char* sign : {"飞鱼", "黑曜石", "月牙", "巨浪", "红鹦鹉", "鲸歌", "晨星"}) {
      strangers->push_back(&MakeUpTribe(sign + place, 3 + left-- / 10, 3));
    }
  }
}

// Those who still have room for a friend.
void WelcomeWithGifts(TribeInst& tribe) {
  int left = 3;
  for (TribeInst* each : *strangers) {
    if (left > 0 && Befriend(*each, tribe)) left -= tribe.GetFansInst(each->ID)->SendGift();
  }
}

// The first task of that event is won, with all that leads to it.
TaskInst* WinFirstOf(TribeInst& tribe, TaskType type, TaskEventType event) {
  for (const TaskData* row : DataBank().GetTasksByType(type, false)) {
    if (row->MyEventType() == event) return &WinWithAllBefore(tribe, *row);
  }
  return nullptr;
}

void AskForGoods(TribeInst& tribe) {
  TaskInst* port = WinFirstOf(tribe, TaskType::Port, TaskEventType::Carrier);
  if (!port) return;
  BeginPortEvent(*port);
  port->SetRemainTime(0);
  port->CheckPortEventState();  // the ship is in
  CallForHelp(*port->BoxInstList().front(), true, false);
}

void AskForFighters(TribeInst& tribe) {
  if (TaskInst* task = WinFirstOf(tribe, TaskType::Battle, TaskEventType::Explorer)) CallForHelp(*task, true, false);
}

Kept<std::map<int, double>> last_helped("LastHelped");  // the neighbours, by tribe

bool MayAsk(TribeInst& tribe) {
  constexpr double HoursBetweenCalls = 4;
  const bool is_asking =
      std::ranges::any_of(tribe.GetShareList(ShareType::None, true, true),
                          [](const ShareInst* call) { return call->MyState() == ShareState::Running; });
  // Either way, as a clock may have been set back.
  const double hours = 24 * std::abs(CommonManager::CurDateTimeOA() - (*last_helped)[tribe.ID]);
  return !is_asking && hours >= HoursBetweenCalls;
}

}  // namespace

TribeInst* FoundTribe(int account, const std::string& name) {
  const int grown_grade = name.starts_with("guided") ? 10 : 12;
  const Progress progress = ProgressOf(name);
  TribeInst& tribe = Settle(account, name, progress >= Progress::Grown ? grown_grade : 1);
  if (progress >= Progress::HasChief) Enlist(tribe, CommonManager::ChiefProtoID, tribe.Grade);
  EnlistNextWarriors(tribe, 0, progress >= Progress::Grown ? 0 : 2);
  if (progress >= Progress::FirstBattleWon) WinTask(tribe, *DataBank().TaskDB.Find(CommonManager::FirstTaskProtoID), 1);
  OpenTasks(tribe);
  BeginMissions(tribe, progress >= Progress::Grown      ? Tutorial::Done
                       : progress >= Progress::HasChief ? Tutorial::LeftOut
                                                        : Tutorial::Ahead);
  EnterContests(tribe);
  SendMail(tribe, "欢迎来到海岛", "一点心意，祝你的部落人丁兴旺。",
           {{CommonManager::DiamondProductID, 50}, {CommonManager::WoodsProductID, 200}});
  if (progress >= Progress::Grown) GrowUp(tribe);
  WelcomeWithGifts(tribe);
  if (progress == Progress::AtTheEndOfAGrade) tribe.DoAddExp(tribe.NextGradeExpData()->NeedExp - tribe.Exp - 1);
  if (progress == Progress::AllOfTheSeaWon) {
    WinAllOfTheSea(tribe);
    Befriend(tribe, *Neighbours().back());
    BeginHunt(*Neighbours().back());
  }
  KeepOrdersOpen(tribe);
  OpenFollowingMissions(tribe);
  return &tribe;
}

void FoundNeighbours() {
  const std::pair<const char*, int> tribes[] = {
      {"火山之子", 14}, {"珊瑚部落", 12}, {"椰风寨", 10}, {"海龟湾", 8}, {"小贝壳", 6}};
  for (const auto& [name, grade] : tribes) RaiseBuildings(*neighbours->emplace_back(&MakeUpTribe(name, grade, 4)));
  FoundStrangers();
  KeepNeighboursAsking();
  if (TaskInst* island = WinFirstOf(*Neighbours()[0], TaskType::Island, TaskEventType::Explorer))
    ThroneInfo::AddTaskInstToThrone(*island, true);
}

const std::vector<TribeInst*>& Neighbours() { return *neighbours; }

bool IsMadeUp(const TribeInst& tribe) { return tribe.AccountID >= FirstMadeUpAccount; }

void KeepNeighboursAsking() {
  if (MayAsk(*Neighbours()[0])) AskForFighters(*Neighbours()[0]);
  if (MayAsk(*Neighbours()[1])) AskForGoods(*Neighbours()[1]);
}

ShareInst* CallToAnswer(const TribeInst& asker) {
  constexpr float PatienceWithNobody = 60, PatienceWithPlayers = 300;  // seconds; less when the ship leaves soon
  const auto may_answer = [&asker](const TribeInst* each) { return each != &asker && each->IsOnline; };
  const float patience = std::ranges::any_of(*all_tribes, may_answer) ? PatienceWithPlayers : PatienceWithNobody;
  for (const RecordPtr<ShareInst>& call : asker.ShareInstList) {
    const float wait = CommonManager::CompareDateTime(call->CreateTime());
    if (call->MyState() == ShareState::Running && wait >= std::min(patience, call->LifeTime / 2)) return call;
  }
  return nullptr;
}

void AnswerCall(TribeInst& helper, ShareInst& call) {
  if (call.MyState() == ShareState::Finished) return;
  TaskInst* task = call.MyTaskInst();
  if (BoxInst* box = call.MyType() == ShareType::PortCarrier ? BoxInfo::GetInst(call.ProtoID) : nullptr) {
    box->ChangeFinishTribe(helper.ID);
    box->ChangeState(BoxState::Finish);
  } else if (task && task->MyState() == TaskState::HelpMe) {
    task->State = TaskState::None;
    WinTask(*task->MyTribeInst(), *task->MyData(), 1);
  }
  call.FinishTribeInstID = helper.ID;
  call.ChangeState(ShareState::Finished);
  ShareInfo::RemoveFromWorldDB(call);
  helper.AddFinishHelpMeCount();
  (*last_helped)[call.TribeInstID] = CommonManager::CurDateTimeOA();
}

int MeasureOf(const TribeInst& tribe, TribeRankType rtype) {
  switch (rtype) {
    case TribeRankType::Star:
      return tribe.Star;
    case TribeRankType::Island:
      return IsMadeUp(tribe) ? tribe.IslandAttWinCount() : tribe.GetFreeIslandCount();  // the made-up hold none
    case TribeRankType::Grade:
      return tribe.Grade;
    default:
      return tribe.TotalBattlePoint();
  }
}

std::vector<TribeInst*> Ranking(TribeRankType rtype) {
  std::vector<TribeInst*> ranking = *all_tribes;
  std::ranges::stable_sort(ranking, {}, [rtype](const TribeInst* tribe) {
    return rtype == TribeRankType::PK ? tribe->CurRank : -MeasureOf(*tribe, rtype);
  });
  return ranking;
}

int RankOf(const TribeInst& tribe, TribeRankType rtype) {
  const std::vector<TribeInst*> ranking = Ranking(rtype);
  const auto place = std::ranges::find(ranking, &tribe);
  return place == ranking.end() ? 0 : static_cast<int>(place - ranking.begin()) + 1;
}

bool BeginDay(TribeInst& tribe) {
  if (CommonManager::IsToday(tribe.LastLoginTime())) return false;
  tribe.LastLoginTimeOA = CommonManager::CurDateTimeOA();
  ++tribe.TotalLoginDaysCount;
  for (FansInst* fan : tribe.FansInstList()) {
    if (IsMadeUp(*fan->FansTribeInst())) fan->SendGift();
  }
  return true;
}

void RestBosses(const TribeInst& tribe) {
  for (AvatarInst* boss : tribe.RecruitedAvatars(AvatarType::Boss)) Boss::Rest(*boss);
}

bool Befriend(TribeInst& tribe, TribeInst& liked) {
  FriendInst* made = &tribe == &liked ? nullptr : tribe.AddFriend(liked.ID);
  if (!made) return false;
  made->TheName = liked.Name;
  made->TheGrade = liked.Grade;
  FansInst& fan = *liked.GetFansInst(tribe.ID);
  fan.TheName = tribe.Name;
  fan.TheGrade = tribe.Grade;
  return true;
}

MailInst& SendMail(TribeInst& to, const std::string& title, const std::string& content, const ProductStacks& gifts) {
  MailInst& mail = MakeRecord<MailInst>(to.ID, 0);
  mail.FromTribeInstID = -1;
  mail.FromName = "海岛信使";
  mail.Title = title;
  mail.Content = content;
  mail.CreateTimeOA = CommonManager::CurDateTimeOA();
  SplitStacks(gifts, mail.RewardIDs, mail.RewardNums);
  MailInfo::UpdateInst(mail);
  return mail;
}

void BuyBackStones(TribeInst& tribe) {
  constexpr int Stone = CommonManager::RebirthProductID;
  const int count = tribe.GetRemainProductStorage(Stone);
  if (count == 0 || !tribe.UseStorage(Stone, count, DiamondEventType::GMAdd, 0, 0)) return;
  const ProductStack price = CombatInst::GetHeroRespawnResource();
  SendMail(tribe, "转生石换成了钻石",
           FormatText("英雄倒下以后，现在用钻石就能让他站起来。你留着的{0}颗转生石，都按原价换成了钻石。", count),
           {{price.ProtoID, MultiplySaturating(count, price.Count)}});
}
