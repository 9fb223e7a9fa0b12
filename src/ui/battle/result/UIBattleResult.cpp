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
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/result/ResultRows.h"
#include "ui/common/UIActRankItem.h"

COMPONENT(UIBattleResult)

// Hides the parts that the animations show later, and those that only some kinds of battle need.
void UIBattleResult::Created() {
  for (const Ref<Component>& each :
       std::initializer_list<Ref<Component>>{UISliderExp, UILabelExp, UIBtnContinue, UIBtnReplay, UIBtnDetail,
                                             UILabelWorldBossTips, UITweenerExtBG, MyRankItem}) {
    SetShown(each, false);
  }
  for (const auto& block : {TitleRoot, MoneyBG, TrainRoot, IsLandRoot, BossTaskRoot, EliteRoot, RankRoot}) {
    SetShown(block, false);
  }
  for (const Ref<Sprite>& star : StarList) SetShown(star, false);
  for (const Ref<Label>& text : TextList) SetShown(text, false);
  for (const Ref<TweenScale>& board : TweenScaleResults) board->Reset();
  SetText(UILabelTips, "");
}

// Stores the result, and creates the banner. The title on the banner says "victory" or "defeat".
void UIBattleResult::Create(int task_id, bool win, int stars, const ProductStacks& rewards) {
  m_task_id = task_id;
  m_final_win = win;
  m_final_stars = stars;
  m_reward_list = rewards;
  m_can_replay = CanReplay();

  SetText(UILabelRewards, Texts::Get(win ? "BattleWon" : "BattleLost"));  // despite its name, the title
  SceneObject* model = (win ? PrefabWinModel : PrefabLoseModel).Create(ModelRoot.Get());
  if (!model) return;
  m_cur_animation = model->GetBelow<ClipPlayer>();
  SceneObject* board = model->FindBelow("MuBan");  // the wooden board of the banner
  if (!board || !UILabelRewards) return;
  UILabelRewards->Object().SetParent(board);
  UILabelRewards->Object().Position = {};
}

// Returns whether the player can fight the same battle again. Only levels can be repeated.
bool UIBattleResult::CanReplay() const {
  const BattleInfo& info = BattleInfo::Instance();
  const TribeInst* tribe = info.AttackTribeInst();
  const TaskData* task = info.CurCombatType == CombatType::Task ? DataBank().TaskDB.Find(m_task_id) : nullptr;
  if (!tribe || !task || info.IsReplay) return false;
  return info.IsFirstBattle() ? !m_final_win : TaskInfo::CanFightAgain(*tribe, *task);
}

void UIBattleResult::Start() {
  constexpr float LongestOpening = 5;  // seconds after which the contents appear, even if an animation has not finished
  After(LongestOpening, &UIBattleResult::ShowContents);
  Run(Unroll());
}

void UIBattleResult::Step(float) {
  if (m_counted_tribe) CountExp();
}

// --- the opening ---

// Returns false if the banner has no such animation.
bool UIBattleResult::PlayAnimation(std::string_view name) { return m_cur_animation && m_cur_animation->Play(name); }

// Opens the panel: the banner unrolls and rises, then the board below it opens and shows its contents.
Routine UIBattleResult::Unroll() {
  if (PlayAnimation("Pull")) {  // the banner unrolls
    while (m_cur_animation->IsPlaying()) co_await NextFrame();
    PlayAnimation("Idle");
  }
  if (m_final_win) EffectManager::CreateEffect(PrefabEffectWin, &Object());
  if (TweenScaleWinFinish) TweenScaleWinFinish->PlayForward();  // the banner pulses
  if (TweenPositionWin) {
    TweenPositionWin->PlayForward();  // the banner rises
    co_await Raised(TweenPositionWin->OnEnd);
  }
  for (const Ref<TweenScale>& board : TweenScaleResults) board->PlayForward();
  if (!TweenScaleResults.empty()) co_await Raised(TweenScaleResults.front()->OnEnd);
  ShowContents();
}

// Shows the stars, the texts and the rewards. After a defeat, advice takes the place of the rewards, except in
// activities.
void UIBattleResult::ShowContents() {
  constexpr float BeforeButtons = 0.1f;  // seconds
  if (m_has_contents) return;
  m_has_contents = true;
  // If the opening takes too long, this function is called before the boards have opened.
  for (const Ref<TweenScale>& board : TweenScaleResults) board->Object().Scale = {1, 1, 1};
  SetShown(TitleRoot, true);
  const float seconds_for_objectives = ShowObjectives();
  Run(ShowButtonsLater(BeforeButtons + seconds_for_objectives));
  ShowTextsForKindOfBattle();

  if (m_final_win || Kind() == CombatType::Act) {
    ShowRewards();
  } else {
    ShowFailTips();
  }
  SetText(UILabelTips, Explanation());
  const bool is_win_without_rewards = m_final_win && Kind() != CombatType::Act && m_reward_list.empty();
  if (UILabelTips && is_win_without_rewards) UILabelTips->Object().Position = LoneTipsPosition;
}

// Lets the conditions for the stars slide in, each with its star. A battle without conditions can have stars for a
// quick victory instead. Returns how many seconds the animation takes.
float UIBattleResult::ShowObjectives() {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle) return 0;
  const std::vector<Ref<UIStarRuleItem>>& objectives = battle->StarRuleItemList();
  if (objectives.empty() && !HasStarsForTime()) return 0;
  SetShown(TitleRoot, false);
  // With objectives, m_final_stars has one bit for each star. Otherwise, it is a number: 3 or more means all stars.
  if (objectives.empty()) {
    ShowStars(StarList, m_final_stars);
  } else {
    ShowStarBits(StarList, m_final_stars);
  }
  for (int i = 0; i < std::min(std::ssize(TextList), std::ssize(objectives)); ++i) {
    TextList[i]->SetText(objectives[i]->StarRuleTitle());
  }
  SlideInTexts();
  for (int i = 0; i < std::ssize(StarList); ++i) {
    After(SecondsPerObjective * static_cast<float>(i), [this, i] { PopUpStar(i); });
  }
  return SecondsPerObjective * static_cast<float>(StarList.size());
}

// For battles without objectives: returns whether the panel shows stars for a quick victory.
bool UIBattleResult::HasStarsForTime() const {
  if (Kind() == CombatType::ThreeStar) return true;
  const TaskData* task = Kind() == CombatType::Task ? DataBank().TaskDB.Find(m_task_id) : nullptr;
  return task && (task->MyType() == TaskType::ChildTribe || task->MyEventType() == TaskEventType::Explorer);
}

// Lets the texts below the stars slide in from the left, one after the other.
void UIBattleResult::SlideInTexts() {
  constexpr float OffScreen = -1000;
  for (int i = 0; i < std::ssize(TextList); ++i) {
    SceneObject& text = TextList[i]->Object();
    text.Show(true);
    Tween& slide = TweenPosition::Begin(text, SecondsPerObjective, {OffScreen, text.Position.y}, {0, text.Position.y});
    slide.Delay = SecondsPerObjective * static_cast<float>(i);
  }
}

// Shows a large star that shrinks to its normal size. A star that the player has won then makes a sound. After the last
// star, the banner pulses.
void UIBattleResult::PopUpStar(int index) {
  SceneObject& star = StarList[index]->Object();
  star.Show(true);
  Tween& shrink = TweenScale::Begin(star, SecondsPerObjective, {6, 6, 1}, {1, 1, 1});
  ListenOnce(shrink.OnEnd, [this, index] {
    const bool is_won = StarList[index]->Color() == Palette::White;  // stars that are not won are dark
    const bool is_last = index + 1 == std::ssize(StarList);
    if (is_won) Common::PlaySound("Sounds/Star");
    if (is_last && TweenScaleWinFinish) TweenScaleWinFinish->Restart();
  });
}

// --- the buttons ---

// Shows the buttons after a delay. They ignore the first taps, because the player may still be tapping his cards.
Routine UIBattleResult::ShowButtonsLater(float delay) {
  co_await Seconds(delay);
  UIBtnContinue->Object().Parent()->Add<WaitsUntilSeen>();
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

// Fights the same battle again. If the tribe has risen by a grade, first shows the message about the new grade.
void UIBattleResult::OnClickReplay() {
  const auto replay = [self = Ref(*this)] {
    if (self) self->Replay();
  };
  if (BattleScreen* battle = BattleScreen::Get()) battle->ShowNewGradeAndThen(replay);
}

// Starts the same battle again, or shows why that is impossible. It may have become impossible since the result was
// shown.
void UIBattleResult::Replay() {
  const bool is_asked_for = CanReplay() && BattleManager::Instance && BattleManager::Instance->TryReplayGame();
  if (is_asked_for) return Object().Destroy();
  // TryReplayGame may already have shown a warning that says why the battle cannot start.
  const bool has_warning = CommonNetwork::Instance->LastWarningFrame() == Engine::FrameNumber();
  if (!has_warning) Warn("CantReplay");
  m_can_replay = false;
  ShowButtons();
}

// Shows the results of each warrior in place of the rewards. The next click shows the rewards again.
void UIBattleResult::OnClickShowMake() {
  m_shows_details = !m_shows_details;
  SetShown(UITweenerExtBG, false);
  if (!UITweenerMainBG) return ShowExtResult();
  UITweenerMainBG->Play(m_shows_details);
  ReplaceListeners(UITweenerMainBG->OnEnd, &UIBattleResult::ShowExtResult);
}

// Shows a row with the results of each warrior who has fought. The rows are created only once, because creating them
// also gives the warriors their experience.
void UIBattleResult::ShowExtResult() {
  constexpr float BetweenRows = 0.3f;  // seconds between the animations of two rows

  if (!m_shows_details) return;  // the player has gone back to the rewards
  SetShown(UITweenerExtBG, true);
  if (UITweenerExtBG) UITweenerExtBG->Restart();
  const bool has_rows = AvatarResultRoot && AvatarResultRoot->Object().ChildCount() > 0;  // from an earlier click
  if (!AvatarResultRoot || has_rows || !BattleManager::Instance) return;

  SceneObject& root = AvatarResultRoot->Object();
  for (const auto& [avatar_inst_id, result] : BattleManager::Instance->AvatarResultDB) {
    AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
    if (!avatar) continue;
    const float delay = BetweenRows * static_cast<float>(root.ChildCount());
    const bool gains_exp = m_exp_reward > 0 && avatar->Type != AvatarType::Boss;
    if (gains_exp) {
      if (auto* row = PrefabAvatarResultAddExp.Create(&root)) row->Create(*avatar, result, m_exp_reward, delay);
    } else {
      if (auto* row = PrefabAvatarResult.Create(&root)) row->Create(*avatar, result);
    }
  }
  AvatarResultRoot->Reposition();
}
