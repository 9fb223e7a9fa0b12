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
const ActivityInst* ActivityOfType(ActivityType type) {
  const ActivityInst* activity = BattleManager::Instance ? BattleManager::Instance->MyActivityInst() : nullptr;
  return activity && activity->MyType() == type ? activity : nullptr;
}

}  // namespace

CombatType UIBattleResult::Kind() {
  const BattleInfo& info = BattleInfo::Instance();
  return info.CurCombatInst ? info.CurCombatInst->MyType() : info.CurCombatType;
}

// --- texts for each kind of battle ---

// Shows a block of texts that only one kind of battle has. It replaces the plain title.
void UIBattleResult::ShowBlock(const Ref<SceneObject>& block) {
  SetShown(block, true);
  if (block) SetShown(TitleRoot, false);
}

// Shows what the player has gained in this kind of battle, such as his new rank in the arena or the conquered island.
void UIBattleResult::ShowBlockOfKind() {
  if (Kind() == CombatType::Act) return ShowActivity();
  if (!m_final_win || BattleInfo::Instance().IsReplay) return;
  if (Kind() == CombatType::Train) return ShowBlock(TrainRoot);
  if (Kind() == CombatType::Island) return ShowIsland();
  if (Kind() != CombatType::PK) return ShowEliteStage();
  if (!AttackingTribe()) return;

  // The battle was in the arena and may have changed the player's rank, so the new rank is requested.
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

// Shows the player's rank in an activity and the rewards that he can expect. Those for his final rank are paid when the
// activity ends.
void UIBattleResult::ShowActivity() {
  const PlayerInst* player = BattleInfo::Instance().CurPlayerInst;
  const bool is_hunt = ActivityOfType(ActivityType::BossTask) != nullptr;
  const char* expected = player && player->Rank > 0 ? "ResultRewardsLater" : "ResultNoDamage";
  if (is_hunt && !m_final_win) expected = "ResultHuntPays";
  SetShown(UILabelRewardsLater, m_reward_list.empty());
  SetText(UILabelRewardsLater, Texts::Get(expected));
  if (player && MyRankItem) {
    SetShown(MyRankItem, true);
    MyRankItem->Create(player->ProtoID, player->PlayerWin, player->Rank, player->PlayerName(), player->Score);
  }
  if (is_hunt) {
    ShowBlock(BossTaskRoot);
    SetShown(UILabelBossTaskWin, m_final_win);
    SetShown(UILabelBossTaskLose, !m_final_win);
  } else if (ActivityOfType(ActivityType::World) && UILabelWorldBossTips) {
    ShowBlock(UILabelWorldBossTips->Object());
    SetText(UILabelWorldBossTips, Texts::Get(m_final_win ? "WorldActResultWin" : "WorldActResultLose"));
  }
}

// The "valley of terror" consists of several stages. Shows which stage the player has won, and whether the next one is
// open. After the last stage, shows when the valley opens again.
void UIBattleResult::ShowEliteStage() {
  const TaskData* task = DataBank().TaskDB.Find(m_task_id);
  if (!task || task->Type != TaskType::Elite) return;
  ShowBlock(EliteRoot);
  // The last digit of the level's ID is the number of the stage.
  SetText(UILabelEliteCurStage, "完成恐怖谷第{0}关试炼", m_task_id % 10);

  // The valley may have started again from its first stage while the player was fighting.
  const TaskInst* valley =
      AttackingTribe() ? AttackingTribe()->FindTaskInstByEnermyID(TaskType::EliteHost, 0) : nullptr;
  const TaskData* next = valley ? DataBank().TaskDB.Find(valley->CurEnermyTribeID) : nullptr;
  const bool is_next_open = next && next->ParentID == task->ID;
  SetShown(UILabelEliteNext, is_next_open);
  SetShown(UILabelEliteReturns, valley && !is_next_open);
  SetText(UILabelEliteReturns, Texts::Get(next ? "EliteBegunAnew" : "EliteReturns"),
          valley ? Common::GetTimeStringBySeconds(ToInt(valley->RemainTime())) : "");
}

// Shows three pieces of advice after a defeat. The last one depends on the kind of battle.
void UIBattleResult::ShowFailTips() {
  // Numbers of the texts "FailTipTitle...".
  constexpr int AboutTactics = 2, AboutOpponents = 3, AboutDefence = 4, AboutTheHero = 5;
  int last = AboutTactics;
  if (BattleManager::Instance && BattleManager::Instance->ShowHero) last = AboutTheHero;
  if (Kind() == CombatType::PK) last = AboutOpponents;
  if (BattleInfo::Instance().IsDefence()) last = AboutDefence;
  RowList<UIFailTips>().Rebuild(PrefabFailTip, FailTipRoot, std::array{0, 1, last},
                                [](UIFailTips& tip, int index) { tip.Create(index); });
}

// The text below the result. It is empty if the rewards need no explanation.
std::string UIBattleResult::Explanation() const {
  const ActivityInst* world = ActivityOfType(ActivityType::World);
  if (world && !world->FinishDataList.empty()) {
    return FormatText(Texts::Get("WorldBossFinishName"), DisplayName(world->FinishDataList.front().Name));
  }
  if (Kind() == CombatType::Act) return "";
  if (!m_final_win) return Texts::Get("YouLost");
  if (BattleInfo::Instance().IsDefence()) return Texts::Get("DefenceWin");
  if (BattleInfo::Instance().IsReplay && !m_reward_list.empty()) return Texts::Get("ReplayLoot");
  if (m_reward_list.empty()) return WhyNoRewards();

  // A victory with all stars allows the player to skip this level in future. The hint only appears after the
  // first victory in the level.
  const bool may_unlock = Kind() == CombatType::Task && AttackingTribe() && m_final_stars == BattleManager::AllStars;
  const TaskInst* task = may_unlock ? AttackingTribe()->FindTaskInstByProtoID(m_task_id) : nullptr;
  const bool is_first_win = task && task->TotalFinishCount == 1 && task->MyData() && task->MyData()->IsChapterChild();
  return is_first_win ? Texts::Get("UnlockSkipTask") : "";
}

// Explains why the player gets nothing for a victory.
std::string UIBattleResult::WhyNoRewards() const {
  if (Kind() == CombatType::PK) return Texts::Get("PKWinTips");
  if (Kind() != CombatType::HelpMe) return Texts::Get("NotGetAnyReward");
  const ShareInst* call = ShareInfo::GetInst(BattleInfo::Instance().TargetID);
  const int helper = call ? call->FinishTribeInstID : 0;
  const bool was_late = helper > 0 && helper != AccountInfo::TribeInstID;  // another player has helped before
  return Texts::Get(was_late ? "HelpedTooLate" : "NotGetAnyRewardHelpMe");
}

// --- rewards ---

// Shows the rewards: money, wood and souls in the first row, other goods in the second, and experience as a bar.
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
    } else if (type != ProductType::Warrior) {  // warriors were presented before the result
      others.push_back(reward);
    }
  }
  SetShown(MoneyBG, true);
  FillWidgets(MoneyList, resources, [](UIPriceItem& chip, const ProductStack& reward) {
    if (BattleInfo::Instance().IsReplay) return chip.Create(reward);
    chip.Create(reward, {.ShowPlus = true});
    chip.StartAutoFloat(CountingUp);
  });
  RowRoot(MoneyBG).Arrange();
  AddRewardChips(others);
  CenterRewards(!resources.empty(), !others.empty());
  if (m_exp_reward > 0) GiveExp();
}

// Moves the rewards to the middle of the panel. The template has room for two rows and the experience bar; if some of
// these are missing, the others take up their room.
void UIBattleResult::CenterRewards(bool has_resources, bool has_others) {
  constexpr float HalfRow = 38;
  const float lower = m_exp_reward > 0 ? 0 : HalfRow;
  if (MoneyBG) MoneyBG->Position.y -= lower + (has_others ? 0 : HalfRow);
  if (RewardRoot) RewardRoot->Object().Position.y -= lower - (has_resources ? 0 : HalfRow);
}

// Shows the goods that the player has won. They pop up one after the other.
void UIBattleResult::AddRewardChips(const ProductStacks& rewards) {
  constexpr float Each = 0.3f;  // seconds between the appearance of two goods
  float delay = 0;
  RowList<UIPriceItem>().Rebuild(PrefabRewardItem, RewardRoot, rewards,
                                 [&](UIPriceItem& chip, const ProductStack& reward) {
                                   chip.Create(reward, {.ShowPlus = true});
                                   Tween& pop = TweenScale::Begin(chip.Object(), Each, {0, 0, 1}, {1, 1, 1});
                                   pop.Curve = TweenCurve::Overshoot;
                                   pop.Delay = delay;
                                   delay += Each;
                                 });
}

// Adds the experience to the player's tribe, and shows it. The server also adds it at the end of the battle, but does
// not send the new value. A replay changes nothing and only shows the number.
void UIBattleResult::GiveExp() {
  SetShown(UILabelExp, true);
  SetText(UILabelExp, "+{0}", m_exp_reward);
  if (BattleInfo::Instance().IsReplay) m_exp_reward = 0;
  TribeInst* tribe = AttackingTribe();
  if (m_exp_reward == 0 || !tribe) return;

  const bool can_rise = tribe->NextGradeExpData() != nullptr;
  m_shown_grade = tribe->Grade;
  m_shown_exp = tribe->Exp;
  tribe->DoAddExp(m_exp_reward);
  if (!can_rise) return;
  SetShown(UISliderExp, true);
  SetText(TribeGradeLabel, m_shown_grade);
  if (UILabelTotalExp) m_counted_tribe = tribe;
}

int UIBattleResult::NeedOfShownGrade() const {
  const TribeGradeExpData* next = m_counted_tribe->NextGradeExpDataByGrade(m_shown_grade);
  return next ? next->NeedExp : 0;
}

// Lets the bar grow to the tribe's new experience, by one point in each frame. The bar starts again from 0 for each new
// grade.
void UIBattleResult::CountExp() {
  const bool is_last_grade = m_shown_grade >= m_counted_tribe->Grade;
  const int goal = is_last_grade ? m_counted_tribe->Exp : NeedOfShownGrade();
  const bool is_reached = m_shown_exp >= goal;
  if (!is_reached) {
    ++m_shown_exp;
  } else if (!is_last_grade) {
    m_shown_exp = 0;
    SetText(TribeGradeLabel, ++m_shown_grade);
    if (TweenTribeGradeLabel) TweenTribeGradeLabel->Restart();
    Common::PlaySound("Sounds/GradeUp");
  }
  const int need = NeedOfShownGrade();
  SetValue(UISliderExp, need > 0 ? Fraction(m_shown_exp, need) : 1);
  SetText(UILabelTotalExp, need > 0 ? FormatText("{0}/{1}", m_shown_exp, need) : "");
  if (is_reached && is_last_grade) m_counted_tribe = nullptr;
}
