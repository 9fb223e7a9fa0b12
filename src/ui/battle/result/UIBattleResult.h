#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class ClipPlayer;
class EffectBase;
class TribeInst;
class UIActRankItem;
class UIAvatarResultItem;
class UIAvatarResultItemAddExp;
class UIFailTips;
class UIPriceItem;
struct CombatType;

// The panel with the result of a battle. First a banner unrolls, then the stars, the rewards and the buttons appear.
// The Back key does not close the panel.
class UIBattleResult : public Component {
 public:
  // Raised when the panel has shown or updated its buttons.
  Event<> OnAnimationFinish;

  void Create(int task_id, bool win, int stars, const ProductStacks& rewards);
  void OnClickContinue();

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;

  bool PlayAnimation(std::string_view name);
  Routine Unroll();
  void ShowContents();
  static constexpr float SecondsPerObjective = 0.25f;  // how long each objective and each star takes to appear
  float ShowObjectives();
  bool HasStarsForTime() const;
  void SlideInTexts();
  void PopUpStar(int index);
  Routine ShowButtonsLater(float delay);
  void ShowButtons();
  void OnClickReplay();
  bool CanReplay() const;
  void Replay();
  void OnClickShowMake();
  void ShowExtResult();

  // Texts and rewards (UIBattleResultContents.cpp)
  static CombatType Kind();
  void ShowBlock(const Ref<SceneObject>& block);
  void ShowTextsForKindOfBattle();
  void ShowIsland();
  void ShowRankInArena();
  void ShowActivity();
  void ShowEliteStage();
  void ShowFailTips();
  std::string Explanation() const;
  std::string WhyNoRewards() const;
  void ShowRewards();
  void CenterRewards(bool has_resources, bool has_others);
  void AddOtherRewards(const ProductStacks& rewards);
  void GiveExp();
  void CountExp();
  void ShowCountedExp();
  int NeedOfShownGrade() const;

  Template<SceneObject> PrefabWinModel, PrefabLoseModel;
  Template<EffectBase> PrefabEffectWin;
  Ref<SceneObject> ModelRoot;
  Ref<Label> UILabelRewards;  // the panel's title, on the banner
  Ref<TweenPosition> TweenPositionWin, UITweenerMainBG;
  Ref<TweenScale> TweenScaleWinFinish;
  std::vector<Ref<TweenScale>> TweenScaleResults;
  std::vector<Ref<Sprite>> StarList;
  std::vector<Ref<Label>> TextList;

  Ref<SceneObject> TitleRoot;  // a picture, hidden if the panel shows stars or a part such as TrainRoot
  Ref<SceneObject> TrainRoot, IsLandRoot, IsLandResourceRoot, BossTaskRoot, EliteRoot, RankRoot;
  Ref<UIPriceItem> IsLandUIPriceItem;
  Ref<UIActRankItem> MyRankItem;
  Ref<Label> UILabelTips, UILabelFinalRank, UILabelWorldBossTips, UILabelBossTaskWin, UILabelBossTaskLose,
      UILabelRewardsLater, UILabelEliteCurStage, UILabelEliteNext, UILabelEliteReturns;
  Vec3 LoneTipsPosition;  // place of UILabelTips after a victory without rewards
  Ref<Grid> FailTipRoot;
  Template<UIFailTips> PrefabFailTip;

  Ref<SceneObject> MoneyBG;
  std::vector<Ref<UIPriceItem>> MoneyList;
  Ref<Grid> RewardRoot;
  Template<UIPriceItem> PrefabRewardItem;
  Ref<ProgressBar> UISliderExp;
  Ref<Label> UILabelExp, UILabelTotalExp, TribeGradeLabel;
  Ref<TweenScale> TweenTribeGradeLabel;

  Ref<Button> UIBtnContinue, UIBtnReplay, UIBtnDetail;
  Ref<TweenAlpha> UITweenerExtBG;
  Ref<Grid> AvatarResultRoot;
  Template<UIAvatarResultItem> PrefabAvatarResult;
  Template<UIAvatarResultItemAddExp> PrefabAvatarResultAddExp;

  int m_task_id = 0;
  bool m_final_win = false;
  int m_final_stars = 0;
  ProductStacks m_reward_list;
  bool m_can_replay = false;
  bool m_has_contents = false, m_shows_details = false;
  Ref<ClipPlayer> m_cur_animation;

  int m_exp_reward = 0;
  // The player's tribe while the experience bar grows, otherwise null.
  RecordPtr<TribeInst> m_counted_tribe;
  int m_shown_grade = 0, m_shown_exp = 0;  // the grade and experience that the bar shows now

  FIELDS(UIBattleResult, UILabelTips, UILabelRewardsLater, LoneTipsPosition, UIBtnContinue)
  OPTIONAL_FIELDS(UIBattleResult, PrefabWinModel, PrefabLoseModel, PrefabEffectWin, ModelRoot, UILabelRewards,
                  TweenPositionWin, UITweenerMainBG, TweenScaleWinFinish, TweenScaleResults, StarList, TextList,
                  TitleRoot, TrainRoot, IsLandRoot, IsLandResourceRoot, BossTaskRoot, EliteRoot, RankRoot,
                  IsLandUIPriceItem, MyRankItem, UILabelFinalRank, UILabelWorldBossTips, UILabelBossTaskWin,
                  UILabelBossTaskLose, UILabelEliteCurStage, UILabelEliteNext, UILabelEliteReturns, FailTipRoot,
                  PrefabFailTip, MoneyBG, MoneyList, RewardRoot, PrefabRewardItem, UISliderExp, UILabelExp,
                  UILabelTotalExp, TribeGradeLabel, TweenTribeGradeLabel, UIBtnReplay, UIBtnDetail, UITweenerExtBG,
                  AvatarResultRoot, PrefabAvatarResult, PrefabAvatarResultAddExp)
  OPERATIONS(UIBattleResult, OnClickContinue, OnClickReplay, OnClickShowMake)
};
