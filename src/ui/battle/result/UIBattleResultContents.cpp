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

const ActivityInst* ActivityOfType(ActivityType type) {
  const ActivityInst* activity = BattleManager::Instance ? BattleManager::Instance->MyActivityInst() : nullptr;
  return activity && activity->MyType() == type ? activity : nullptr;
}

}  // namespace

CombatType UIBattleResult::Kind() {
  const BattleInfo& ticket = BattleInfo::Instance();
  return ticket.CurCombatInst ? ticket.CurCombatInst->MyType() : ticket.CurCombatType;
}

// --- what each kind of battle has to say ---

void UIBattleResult::ShowBlock(const Ref<SceneObject>& block) {
  SetShown(block, true);
  if (block) SetShown(TitleRoot, false);
}

void UIBattleResult::ShowBlockOfKind() {
  if (Kind() == CombatType::Act) return ShowActivity();
  if (!m_final_win || BattleInfo::Instance().IsReplay) return;  // what was won then has long been told
  if (Kind() == CombatType::Train) return ShowBlock(TrainRoot);
  if (Kind() == CombatType::Island) return ShowIsland();
  if (Kind() != CombatType::PK) return ShowEliteStage();
  if (!AttackingTribe()) return;
  ShowBlock(RankRoot);
  const auto show_rank = [this] { SetText(UILabelFinalRank, AttackingTribe()->CurRank); };
  show_rank();
  Listen(BattleMessages::OnGetRankByTribeData, show_rank);  // until then it may be the old one
  BattleMessages::SubmitGetTribeInstCurRankByStar(TribeRankType::PK, AttackingTribe()->ID);
}

void UIBattleResult::ShowIsland() {
  ShowBlock(IsLandRoot);
  const IslandInst* island = BattleInfo::Instance().MyIslandInst;
  const IslandTributeData* tribute = island ? island->CurIslandTributeData() : nullptr;
  SetShown(IsLandResourceRoot, tribute != nullptr);
  if (tribute && IsLandUIPriceItem) IsLandUIPriceItem->Create({island->ProductID, tribute->ProduceCount}, false);
}

void UIBattleResult::ShowActivity() {
  const PlayerInst* player = BattleInfo::Instance().CurPlayerInst;
  const bool is_hunt = ActivityOfType(ActivityType::BossTask) != nullptr;
  const char* pay = is_hunt && !m_final_win      ? "ResultHuntPays"
                    : player && player->Rank > 0 ? "ResultRewardsLater"
                                                 : "ResultNoDamage";
  SetShown(UILabelRewardsLater, m_reward_list.empty());
  SetText(UILabelRewardsLater, Texts::Get(pay));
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

void UIBattleResult::ShowEliteStage() {
  const TaskData* task = DataBank().TaskDB.Find(m_task_id);
  if (!task || task->Type != TaskType::Elite) return;
  ShowBlock(EliteRoot);
  SetText(UILabelEliteCurStage, "完成恐怖谷第{0}关试炼", m_task_id % 10);

  // The valley may have begun anew during the fight.
  const TaskInst* valley =
      AttackingTribe() ? AttackingTribe()->FindTaskInstByEnermyID(TaskType::EliteHost, 0) : nullptr;
  const TaskData* next = valley ? DataBank().TaskDB.Find(valley->CurEnermyTribeID) : nullptr;
  const bool is_next_open = next && next->ParentID == task->ID;
  SetShown(UILabelEliteNext, is_next_open);
  SetShown(UILabelEliteReturns, valley && !is_next_open);
  SetText(UILabelEliteReturns, Texts::Get(next ? "EliteBegunAnew" : "EliteReturns"),
          valley ? Common::GetTimeStringBySeconds(ToInt(valley->RemainTime())) : "");
}

// Nobody commands in the arena, so there the last one is about whom to fight; nor did he whose village was attacked.
// Where the chief fights himself, his life decides.
void UIBattleResult::ShowFailTips() {
  const bool has_chief = BattleManager::Instance && BattleManager::Instance->ShowHero;
  const int last = BattleInfo::Instance().IsDefence() ? 4 : Kind() == CombatType::PK ? 3 : has_chief ? 5 : 2;
  RowList<UIFailTips>().Rebuild(PrefabFailTip, FailTipRoot, std::array{0, 1, last},
                                [](UIFailTips& tip, int index) { tip.Create(index); });
}

std::string UIBattleResult::Explanation() const {
  const ActivityInst* world = ActivityOfType(ActivityType::World);
  if (world && !world->FinishDataList.empty()) {
    return FormatText(Texts::Get("WorldBossFinishName"), DisplayName(world->FinishDataList.front().Name));
  }
  if (Kind() == CombatType::Act) return "";
  if (!m_final_win) return Texts::Get("YouLost");
  if (BattleInfo::Instance().IsDefence()) return Texts::Get("DefenceWin");
  if (BattleInfo::Instance().IsReplay && !m_reward_list.empty()) return Texts::Get("ReplayLoot");
  if (m_reward_list.empty()) {
    if (Kind() == CombatType::HelpMe) {
      const ShareInst* call = ShareInfo::GetInst(BattleInfo::Instance().TargetID);
      const bool was_late = call && call->FinishTribeInstID > 0 && call->FinishTribeInstID != AccountInfo::TribeInstID;
      return Texts::Get(was_late ? "HelpedTooLate" : "NotGetAnyRewardHelpMe");
    }
    return Texts::Get(Kind() == CombatType::PK ? "PKWinTips" : "NotGetAnyReward");
  }
  const bool may_unlock = Kind() == CombatType::Task && AttackingTribe() && m_final_stars == BattleManager::AllStars;
  const TaskInst* task = may_unlock ? AttackingTribe()->FindTaskInstByProtoID(m_task_id) : nullptr;
  const bool is_first_win = task && task->TotalFinishCount == 1 && task->MyData() && task->MyData()->IsChapterChild();
  return is_first_win ? Texts::Get("UnlockSkipTask") : "";
}

// --- rewards ---

void UIBattleResult::ShowRewards() {
  constexpr float CountingUp = 1.5f;
  ProductStacks resources, others;
  for (const ProductStack& reward : m_reward_list) {
    if (reward.Count <= 0 || !reward.MyData()) continue;
    const ProductType type = reward.MyData()->MyType();
    if (type == ProductType::TribeExp) {
      m_exp_reward = reward.Count;
    } else if (type == ProductType::Money || type == ProductType::Woods || type == ProductType::Soul) {
      resources.push_back(reward);
    } else if (type != ProductType::Warrior) {  // he has been presented already
      others.push_back(reward);
    }
  }
  SetShown(MoneyBG, true);
  FillWidgets(MoneyList, resources, [](UIPriceItem& chip, const ProductStack& reward) {
    if (BattleInfo::Instance().IsReplay) return chip.Create(reward, -1, false, false);
    chip.Create(reward, true);
    chip.StartAutoFloat(CountingUp);
  });
  RowRoot(MoneyBG).Arrange();
  AddRewardChips(others);
  CenterRewards(!resources.empty(), !others.empty());
  if (m_exp_reward > 0) GiveExp();
}

// The template leaves room for two rows and the bar of the experience.
void UIBattleResult::CenterRewards(bool has_resources, bool has_others) {
  constexpr float HalfRow = 38;
  const float lower = m_exp_reward > 0 ? 0 : HalfRow;
  if (MoneyBG) MoneyBG->Position.y -= lower + (has_others ? 0 : HalfRow);
  if (RewardRoot) RewardRoot->Object().Position.y -= lower - (has_resources ? 0 : HalfRow);
}

void UIBattleResult::AddRewardChips(const ProductStacks& rewards) {
  constexpr float Each = 0.3f;
  float delay = 0;
  RowList<UIPriceItem>().Rebuild(PrefabRewardItem, RewardRoot, rewards,
                                 [&](UIPriceItem& chip, const ProductStack& reward) {
                                   chip.Create(reward, true);
                                   Tween& pop = TweenScale::Begin(chip.Object(), Each, {0, 0, 1}, {1, 1, 1});
                                   pop.Curve = TweenCurve::Overshoot;
                                   pop.Delay = std::exchange(delay, delay + Each);
                                 });
}

// The server does not push the experience of a battle. A replay only shows what was given long ago.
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

// One point a frame, through each grade that was gained.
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
