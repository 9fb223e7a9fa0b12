#include <algorithm>

#include "app/Common.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "platform/ui/DisplayText.h"
#include "platform/ui/Lists.h"
#include "ui/battle/result/ResultRows.h"
#include "ui/battle/result/UIBattleResult.h"
#include "ui/common/UIActRankItem.h"

namespace {

TribeInst* AttackingTribe() { return BattleManager::Instance ? BattleManager::Instance->ShownTribe() : nullptr; }

// The activity that the battle was part of, if it is of the given type; else null.
const ActivityInst* ActivityOfBattle(ActivityType type) {
  const ActivityInst* activity = BattleManager::Instance ? BattleManager::Instance->MyActivityInst() : nullptr;
  return activity && activity->MyType() == type ? activity : nullptr;
}

}  // namespace

CombatType UIBattleResult::Kind() {
  const BattleInfo& info = BattleInfo::Instance();
  return info.CurCombatInst ? info.CurCombatInst->MyType() : info.CurCombatType;
}

// --- texts for each kind of battle ---

// Shows a block of texts that only one kind of battle has. It replaces the picture in TitleRoot.
void UIBattleResult::ShowBlock(const Ref<SceneObject>& block) {
  SetShown(block, true);
  if (block) SetShown(TitleRoot, false);
}

// Shows the texts that only this kind of battle has, such as the player's rank in the arena.
void UIBattleResult::ShowTextsForKindOfBattle() {
  if (Kind() == CombatType::Act) return ShowActivity();
  const bool has_gained_something = m_final_win && !BattleInfo::Instance().IsReplay;
  if (!has_gained_something) return;
  if (Kind() == CombatType::Train) {
    ShowBlock(TrainRoot);
  } else if (Kind() == CombatType::Island) {
    ShowIsland();
  } else if (Kind() == CombatType::PK) {
    ShowRankInArena();
  } else {
    ShowEliteStage();  // does nothing if the level was no elite level
  }
}

// Shows the player's rank, and requests it from the server, because the battle may have changed it.
void UIBattleResult::ShowRankInArena() {
  if (!AttackingTribe()) return;
  ShowBlock(RankRoot);
  const auto show_rank = [this] { SetText(UILabelFinalRank, AttackingTribe()->CurRank); };
  show_rank();
  Listen(BattleMessages::OnGetRankByTribeData, show_rank);
  BattleMessages::SubmitGetTribeInstCurRankByStar(TribeRankType::PK, AttackingTribe()->ID);
}

// Shows how much the conquered island produces.
void UIBattleResult::ShowIsland() {
  ShowBlock(IsLandRoot);
  const IslandInst* island = BattleInfo::Instance().MyIslandInst;
  const IslandTributeData* tribute = island ? island->CurIslandTributeData() : nullptr;
  SetShown(IsLandResourceRoot, tribute != nullptr);
  if (tribute && IsLandUIPriceItem) IsLandUIPriceItem->Create({island->ProductID, tribute->ProduceCount});
}

// Shows the player's rank in an activity. He gets the rewards for it only after the end of the activity.
void UIBattleResult::ShowActivity() {
  const PlayerInst* player = BattleInfo::Instance().CurPlayerInst;
  const bool is_hunt = ActivityOfBattle(ActivityType::BossTask) != nullptr;
  const bool has_rank = player && player->Rank > 0;
  // "ResultNoDamage" says that only those who hit the boss get a rank and rewards.
  const char* text_about_rewards = has_rank ? "ResultRewardsLater" : "ResultNoDamage";
  if (is_hunt && !m_final_win) text_about_rewards = "ResultHuntPays";  // "only those who defeat the boss get rewards"
  SetShown(UILabelRewardsLater, m_reward_list.empty());
  SetText(UILabelRewardsLater, Texts::Get(text_about_rewards));
  if (player && MyRankItem) {
    SetShown(MyRankItem, true);
    MyRankItem->Create(player->ProtoID, player->PlayerWin, player->Rank, player->PlayerName(), player->Score);
  }
  if (is_hunt) {
    ShowBlock(BossTaskRoot);
    SetShown(UILabelBossTaskWin, m_final_win);
    SetShown(UILabelBossTaskLose, !m_final_win);
  } else if (ActivityOfBattle(ActivityType::World) && UILabelWorldBossTips) {
    ShowBlock(UILabelWorldBossTips->Object());
    SetText(UILabelWorldBossTips, Texts::Get(m_final_win ? "WorldActResultWin" : "WorldActResultLose"));
  }
}

// Shows which stage of the "valley of terror" the player has won, and whether the next one is open.
void UIBattleResult::ShowEliteStage() {
  const TaskData* task = DataBank().TaskDB.Find(m_task_id);
  if (!task || task->Type != TaskType::Elite) return;
  ShowBlock(EliteRoot);
  const int stage = m_task_id % 10;  // the last digit of the level's ID
  // "Stage {0} of the valley of terror is done"
  SetText(UILabelEliteCurStage, "完成恐怖谷第{0}关试炼", stage);

  // One record stores the state of the whole valley. Its CurEnermyTribeID is the ID of the open stage, or 0.
  constexpr int AnyStage = 0;
  const TaskInst* valley =
      AttackingTribe() ? AttackingTribe()->FindTaskInstByEnermyID(TaskType::EliteHost, AnyStage) : nullptr;
  const TaskData* open_stage = valley ? DataBank().TaskDB.Find(valley->CurEnermyTribeID) : nullptr;
  const bool is_next_stage_open = open_stage && open_stage->ParentID == task->ID;  // it follows the stage just won
  SetShown(UILabelEliteNext, is_next_stage_open);
  SetShown(UILabelEliteReturns, valley && !is_next_stage_open);
  // If the next stage is not open, the valley has begun anew, or the player has won all stages.
  const bool has_stages_left = open_stage != nullptr;
  SetText(UILabelEliteReturns, Texts::Get(has_stages_left ? "EliteBegunAnew" : "EliteReturns"),
          valley ? Common::GetTimeStringBySeconds(ToInt(valley->RemainTime())) : "");
}

// Shows three pieces of advice after a defeat. The last one depends on the kind of battle.
void UIBattleResult::ShowFailTips() {
  // Numbers of the texts "FailTipTitle...".
  constexpr int AboutUpgrades = 0, AboutTheFormation = 1, AboutTactics = 2, AboutOpponents = 3, AboutDefence = 4,
                AboutTheHero = 5;
  int last = AboutTactics;
  if (BattleManager::Instance && BattleManager::Instance->ShowHero) last = AboutTheHero;
  if (Kind() == CombatType::PK) last = AboutOpponents;
  if (BattleInfo::Instance().IsDefence()) last = AboutDefence;
  RowList<UIFailTips>().Rebuild(PrefabFailTip, FailTipRoot, std::array{AboutUpgrades, AboutTheFormation, last},
                                [](UIFailTips& tip, int index) { tip.Create(index); });
}

// The text below the result, such as the reason why there are no rewards. It can be empty.
std::string UIBattleResult::Explanation() const {
  // If the player has fought against the world boss, and the boss was defeated, names the tribe that struck the last
  // blow. This tribe is the first in FinishDataList.
  const ActivityInst* world = ActivityOfBattle(ActivityType::World);
  const bool is_last_blow_known = world && !world->FinishDataList.empty();
  if (is_last_blow_known) {
    return FormatText(Texts::Get("WorldBossFinishName"), DisplayName(world->FinishDataList.front().Name));
  }
  if (Kind() == CombatType::Act) return "";  // ShowActivity has shown the texts for activities
  if (!m_final_win) return Texts::Get("YouLost");
  if (BattleInfo::Instance().IsDefence()) return Texts::Get("DefenceWin");
  if (BattleInfo::Instance().IsReplay && !m_reward_list.empty()) return Texts::Get("ReplayLoot");
  if (m_reward_list.empty()) return WhyNoRewards();

  // If the player has won a level of a chapter for the first time, and with all stars, returns a hint that he can skip
  // this level from now on.
  const bool may_unlock = Kind() == CombatType::Task && AttackingTribe() && m_final_stars == BattleManager::AllStars;
  const TaskInst* task = may_unlock ? AttackingTribe()->FindTaskInstByProtoID(m_task_id) : nullptr;
  const bool is_first_win = task && task->TotalFinishCount == 1 && task->MyData() && task->MyData()->IsChapterChild();
  return is_first_win ? Texts::Get("UnlockSkipTask") : "";
}

// Returns the text for a victory without rewards.
std::string UIBattleResult::WhyNoRewards() const {
  if (Kind() == CombatType::PK) return Texts::Get("PKWinTips");
  if (Kind() != CombatType::HelpMe) return Texts::Get("NotGetAnyReward");
  const ShareInst* call = ShareInfo::GetInst(BattleInfo::Instance().TargetID);
  const int helper = call ? call->FinishTribeInstID : 0;
  const bool was_late = helper > 0 && helper != AccountInfo::TribeInstID;  // another player has helped first
  return Texts::Get(was_late ? "HelpedTooLate" : "NotGetAnyRewardHelpMe");
}

// --- rewards ---

// Shows the rewards. Except in a replay, also adds the experience to the client's record of the tribe.
void UIBattleResult::ShowRewards() {
  constexpr float CountingUp = 1.5f;  // seconds in which the numbers count up
  ProductStacks resources, others;
  for (const ProductStack& reward : m_reward_list) {
    if (reward.Count <= 0 || !reward.MyData()) continue;
    const ProductType type = reward.MyData()->MyType();
    if (type == ProductType::TribeExp) {
      m_exp_reward = reward.Count;
    } else if (type == ProductType::Money || type == ProductType::Woods || type == ProductType::Soul) {
      resources.push_back(reward);
    } else if (type != ProductType::Warrior) {  // warriors are presented on a screen of their own
      others.push_back(reward);
    }
  }
  SetShown(MoneyBG, true);
  FillWidgets(MoneyList, resources, [](UIPriceItem& item, const ProductStack& reward) {
    if (BattleInfo::Instance().IsReplay) {
      item.Create(reward);  // a plain number, because the player gains nothing
    } else {
      item.Create(reward, {.ShowPlus = true});
      item.StartAutoFloat(CountingUp);
    }
  });
  RowRoot(MoneyBG).Arrange();
  AddOtherRewards(others);
  CenterRewards(!resources.empty(), !others.empty());
  if (m_exp_reward > 0) GiveExp();  // in a replay, only shows the experience
}

// If a row of rewards or the experience is missing, moves the other rows towards the gap.
void UIBattleResult::CenterRewards(bool has_resources, bool has_others) {
  constexpr float HalfRow = 38;
  const float lower = m_exp_reward > 0 ? 0 : HalfRow;
  if (MoneyBG) MoneyBG->Position.y -= lower + (has_others ? 0 : HalfRow);
  if (RewardRoot) RewardRoot->Object().Position.y -= lower - (has_resources ? 0 : HalfRow);
}

// Shows the goods that the player has won. They pop up one after the other.
void UIBattleResult::AddOtherRewards(const ProductStacks& rewards) {
  constexpr float SecondsPerItem = 0.3f;
  float delay = 0;
  const auto fill = [&delay](UIPriceItem& item, const ProductStack& reward) {
    item.Create(reward, {.ShowPlus = true});
    Tween& pop = TweenScale::Begin(item.Object(), SecondsPerItem, {0, 0, 1}, {1, 1, 1});
    pop.Curve = TweenCurve::Overshoot;
    pop.Delay = delay;
    delay += SecondsPerItem;
  };
  RowList<UIPriceItem>().Rebuild(PrefabRewardItem, RewardRoot, rewards, fill);
}

// Shows the experience that the tribe gains, and adds it to the tribe's record.
void UIBattleResult::GiveExp() {
  SetShown(UILabelExp, true);
  SetText(UILabelExp, "+{0}", m_exp_reward);
  // In a replay, neither the tribe nor its warriors gain experience.
  if (BattleInfo::Instance().IsReplay) m_exp_reward = 0;
  TribeInst* tribe = AttackingTribe();
  if (m_exp_reward == 0 || !tribe) return;

  const bool has_highest_grade = tribe->NextGradeExpData() == nullptr;
  m_shown_grade = tribe->Grade;
  m_shown_exp = tribe->Exp;
  tribe->DoAddExp(m_exp_reward);
  if (has_highest_grade) return;  // needs no bar
  SetShown(UISliderExp, true);
  SetText(TribeGradeLabel, m_shown_grade);
  // While m_counted_tribe is set, Step lets the experience bar and its number grow.
  if (UILabelTotalExp) m_counted_tribe = tribe;
}

int UIBattleResult::NeedOfShownGrade() const {
  const TribeGradeExpData* next = m_counted_tribe->NextGradeExpDataByGrade(m_shown_grade);
  return next ? next->NeedExp : 0;
}

// Lets the bar grow by one point in each frame, until it shows the tribe's new experience.
void UIBattleResult::CountExp() {
  const bool is_last_grade = m_shown_grade >= m_counted_tribe->Grade;
  const int goal = is_last_grade ? m_counted_tribe->Exp : NeedOfShownGrade();
  if (m_shown_exp < goal) {
    ++m_shown_exp;
    ShowCountedExp();
  } else if (!is_last_grade) {
    ++m_shown_grade;
    m_shown_exp = 0;
    ShowCountedExp();
    SetText(TribeGradeLabel, m_shown_grade);
    if (TweenTribeGradeLabel) TweenTribeGradeLabel->Restart();
    Common::PlaySound("Sounds/GradeUp");
  } else {
    ShowCountedExp();
    m_counted_tribe = nullptr;  // ends the animation
  }
}

void UIBattleResult::ShowCountedExp() {
  const int need = NeedOfShownGrade();
  SetValue(UISliderExp, need > 0 ? Fraction(m_shown_exp, need) : 1);
  SetText(UILabelTotalExp, need > 0 ? FormatText("{0}/{1}", m_shown_exp, need) : "");
}
