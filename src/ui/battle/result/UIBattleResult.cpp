#include "ui/battle/result/UIBattleResult.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "battle/UIStarRuleItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/model/ClipPlayer.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/WaitsForHand.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/result/ResultRows.h"
#include "ui/common/UIActRankItem.h"

COMPONENT(UIBattleResult)

void UIBattleResult::Created() {
  for (const Ref<Component>& each :
       std::initializer_list<Ref<Component>>{UISliderExp, UILabelExp, UIBtnContinue, UIBtnReplay, UIBtnDetail,
                                             UILabelWorldBossTips, UITweenerExtBG, MyRankItem}) {
    SetShown(each, false);
  }
  for (const auto& block : {TitleRoot, MoneyBG, TrainRoot, IsLandRoot, BossTaskRoot, EliteRoot, RankRoot})
    SetShown(block, false);
  for (const Ref<Sprite>& star : StarList) SetShown(star, false);
  for (const Ref<Label>& text : TextList) SetShown(text, false);
  for (const Ref<TweenScale>& block : TweenScaleResults) block->Reset();
  SetText(UILabelTips, "");
}

void UIBattleResult::Create(int task_id, bool win, int stars, const ProductStacks& rewards) {
  m_task_id = task_id;
  m_final_win = win;
  m_final_stars = stars;
  m_reward_list = rewards;
  m_can_replay = CanReplay();

  SetText(UILabelRewards, Texts::Get(win ? "BattleWon" : "BattleLost"));
  SceneObject* model = (win ? PrefabWinModel : PrefabLoseModel).Create(ModelRoot.Get());
  if (!model) return;
  m_cur_animation = model->GetBelow<ClipPlayer>();
  SceneObject* plank = model->FindBelow("MuBan");
  if (!plank || !UILabelRewards) return;
  UILabelRewards->Object().SetParent(plank);
  UILabelRewards->Object().Position = {};
}

bool UIBattleResult::CanReplay() const {
  const BattleInfo& ticket = BattleInfo::Instance();
  const TribeInst* tribe = ticket.AttackTribeInst();
  const TaskData* task = ticket.CurCombatType == CombatType::Task ? DataBank().TaskDB.Find(m_task_id) : nullptr;
  if (!tribe || !task || ticket.IsReplay) return false;
  return ticket.IsFirstBattle() ? !m_final_win : TaskInfo::CanFightAgain(*tribe, *task);
}

void UIBattleResult::Start() {
  constexpr float LongestOpening = 5;
  After(LongestOpening, &UIBattleResult::ShowContents);
  Run(Unroll());
}

void UIBattleResult::Step(float) {
  if (m_counted_tribe) CountExp();
}

// --- the opening ---

bool UIBattleResult::PlayAnimation(std::string_view name) { return m_cur_animation && m_cur_animation->Play(name); }

Routine UIBattleResult::Unroll() {
  if (PlayAnimation("Pull")) {
    while (m_cur_animation->IsPlaying()) co_await NextFrame();
    PlayAnimation("Idle");
  }
  if (m_final_win) EffectManager::CreateEffect(PrefabEffectWin, &Object());
  if (TweenScaleWinFinish) TweenScaleWinFinish->PlayForward();
  if (TweenPositionWin) {
    TweenPositionWin->PlayForward();
    co_await Raised(TweenPositionWin->OnEnd);
  }
  for (const Ref<TweenScale>& block : TweenScaleResults) block->PlayForward();
  if (!TweenScaleResults.empty()) co_await Raised(TweenScaleResults.front()->OnEnd);
  ShowContents();
}

void UIBattleResult::ShowContents() {
  constexpr float BeforeButtons = 0.1f;
  if (std::exchange(m_has_contents, true)) return;
  for (const Ref<TweenScale>& block : TweenScaleResults) block->Object().Scale = {1, 1, 1};
  SetShown(TitleRoot, true);
  Run(ShowButtonsLater(BeforeButtons + ShowObjectives()));
  ShowBlockOfKind();

  if (m_final_win || Kind() == CombatType::Act) {
    ShowRewards();
  } else {
    ShowFailTips();
  }
  SetText(UILabelTips, Explanation());
  const bool is_alone = m_final_win && Kind() != CombatType::Act && m_reward_list.empty();
  if (UILabelTips && is_alone) UILabelTips->Object().Position = LoneTipsPosition;
}

// With star lines, the stars are a bit for each of them; without, a count.
float UIBattleResult::ShowObjectives() {
  constexpr float Each = 0.25f;
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle) return 0;
  const std::vector<Ref<UIStarRuleItem>>& rules = battle->StarRuleItemList();
  const TaskData* task = Kind() == CombatType::Task ? DataBank().TaskDB.Find(m_task_id) : nullptr;
  const bool is_timed =
      Kind() == CombatType::ThreeStar ||
      (task && (task->MyType() == TaskType::ChildTribe || task->MyEventType() == TaskEventType::Explorer));
  if (rules.empty() && !is_timed) return 0;
  SetShown(TitleRoot, false);
  rules.empty() ? ShowStars(StarList, m_final_stars) : ShowStarBits(StarList, m_final_stars);

  for (int i = 0; i < std::ssize(TextList); ++i) {
    if (i < std::ssize(rules)) TextList[i]->SetText(rules[i]->StarRuleTitle());
    SceneObject& text = TextList[i]->Object();
    text.Show(true);
    TweenPosition::Begin(text, Each, {-1000, text.Position.y}, {0, text.Position.y}).Delay =
        Each * static_cast<float>(i);
  }
  for (int i = 0; i < std::ssize(StarList); ++i) {
    After(Each * static_cast<float>(i), [this, i] {
      SceneObject& star = StarList[i]->Object();
      star.Show(true);
      ListenOnce(TweenScale::Begin(star, Each, {6, 6, 1}, {1, 1, 1}).OnEnd, [this, i] {
        if (StarList[i]->Color() == Palette::White) Common::PlaySound("Sounds/Star");
        if (i + 1 == std::ssize(StarList) && TweenScaleWinFinish) TweenScaleWinFinish->Restart();
      });
    });
  }
  return Each * static_cast<float>(StarList.size());
}

// --- the buttons ---

// They come to lie where the fight had its cards, and one of them begins it anew, so none hears a hand that plays on.
Routine UIBattleResult::ShowButtonsLater(float delay) {
  co_await Seconds(delay);
  UIBtnContinue->Object().Parent()->Add<WaitsForHand>();
  ShowButtons();
}

void UIBattleResult::ShowButtons() {
  SetShown(UIBtnContinue, true);
  SetShown(UIBtnReplay, m_can_replay);
  SetShown(UIBtnDetail, BattleManager::Instance && !BattleManager::Instance->AvatarResultDB.empty());
  OnAnimationFinish();
  if (Common::Instance->AutoPilot) OnClickContinue();
}

void UIBattleResult::OnClickContinue() {
  Object().Destroy();
  if (BattleScreen* battle = BattleScreen::Get()) battle->OnCloseBattleResult();
}

void UIBattleResult::OnClickReplay() {
  const auto replay = [self = Ref(*this)] {
    if (self) self->Replay();
  };
  if (BattleScreen* battle = BattleScreen::Get()) battle->TellNewGrade(replay);
}

// The valley may have begun anew while the result stood there.
void UIBattleResult::Replay() {
  if (CanReplay() && BattleManager::Instance && BattleManager::Instance->TryReplayGame()) return Object().Destroy();
  const bool is_told_why = CommonNetwork::Instance->LastWarningFrame() == Engine::FrameNumber();
  if (!is_told_why) Warn("CantReplay");  // a second one would lie on the captions
  m_can_replay = false;
  ShowButtons();
}

// The details take the place of the rewards, and give it back at the next click.
void UIBattleResult::OnClickShowMake() {
  m_shows_details = !m_shows_details;
  SetShown(UITweenerExtBG, false);
  if (!UITweenerMainBG) return ShowExtResult();
  UITweenerMainBG->Play(m_shows_details);
  ReplaceListeners(UITweenerMainBG->OnEnd, &UIBattleResult::ShowExtResult);
}

void UIBattleResult::ShowExtResult() {
  constexpr float BetweenRows = 0.3f;
  if (!m_shows_details) return;
  SetShown(UITweenerExtBG, true);
  if (UITweenerExtBG) UITweenerExtBG->Restart();
  if (!AvatarResultRoot || AvatarResultRoot->Object().ChildCount() > 0 || !BattleManager::Instance) return;

  SceneObject& root = AvatarResultRoot->Object();
  for (const auto& [avatar_inst_id, result] : BattleManager::Instance->AvatarResultDB) {
    AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
    if (!avatar) continue;
    const float delay = BetweenRows * static_cast<float>(root.ChildCount());
    if (m_exp_reward <= 0 || avatar->Type == AvatarType::Boss) {
      if (auto* row = PrefabAvatarResult.Create(&root)) row->Create(*avatar, result);
    } else if (auto* row = PrefabAvatarResultAddExp.Create(&root)) {
      row->Create(*avatar, result, m_exp_reward, delay);
    }
  }
  AvatarResultRoot->Reposition();
}
