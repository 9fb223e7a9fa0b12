#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class TribeInst;
class UIAvatarItem;
class UIHeroHorseItem;
class UIPriceItem;
struct HorseData;

// Opens before most battles and counts down to the start. Meanwhile the player can choose a boss as a helper, and a
// horse.
class UIBattlePrepare : public UIGameBehavier {
 public:
  // Panels that open by themselves ignore the first taps. This one opens because the player has chosen to fight.
  static constexpr bool IsAskedFor = true;
  static inline Event<UIBattlePrepare&, bool /*opened*/> OnUIBattlePrepareOpened;
  static inline Event<UIBattlePrepare&, AvatarInst&> OnUIBattlePrepareSelectBoss;

  // With `paused`, stops the countdown and hides the buttons that close the panel. Used by lessons for new players.
  void ChangePause(bool paused);
  // Cards of the tribe's bosses, the one with the most power first.
  const RowList<UIAvatarItem>& BossItemList() const { return m_boss_item_list; }
  void OnDragControlClick(SceneObject*) override {}
  void OnClickBtnClose() override {}  // the Back key does not close this panel

  Ref<Button> UIBtnAddPower, UIBtnStart;

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override;

  Routine CountDown();
  void OnUpdateCountdown();
  void OnClickStart();
  void OnClickReturnHome();

  void CreateBossList(const TribeInst& tribe);
  void EnableSelectionByScrolling();
  void AddSilhouettesOfMissingBosses(const std::vector<AvatarInst*>& own_bosses);
  UIAvatarItem* CardInTheMiddle() const;
  void ShowInTheMiddle(const UIAvatarItem* card);
  void SelectBoss(UIAvatarItem* card);
  void ShowBoss();
  void ShowPriceToRestorePower(const AvatarInst* boss);
  AvatarInst* ChosenBoss() const;
  UIAvatarItem* CardBeside(int step) const;
  void OnClickAddPower();
  void OnClickEmptyBoss() { SelectBoss(nullptr); }
  void OnClickReturnToList() { SelectBoss(nullptr); }
  void OnClickPrev();
  void OnClickNext();

  void CreateHorseList(const TribeInst& tribe);
  void OnClickHorse(int horse_id);
  void ShowHorseSkill();

  float CountdownTime = 10;  // seconds
  Ref<Label> UILabelTime, UILabelTips, UILabelCurBoss;
  Ref<Sprite> UISpriteCurBoss, UISpriteHorseBG;
  Ref<SceneObject> InfoRoot, EmptyItem, HorseSkillRoot;
  Template<UIAvatarItem> PrefabBossItem;
  // The lists of bosses and horses. Each has a Centering component, which can scroll a card to the middle.
  Ref<Grid> BossRoot, HorseRoot;
  Ref<ScrollView> UIScrollViewBoss;
  Template<UIHeroHorseItem> PrefabHorseItem;
  Template<Label> PrefabSkillTips;
  Ref<UIAvatarItem> AvatarRoot;  // large picture of the chosen boss
  Ref<UIPriceItem> UIPriceItemPower;
  Ref<Button> UIBtnEmptyBoss, UIBtnPrev, UIBtnNext, UIBtnQuit;
  Ref<TweenHeight> TweenScaleBG;
  Ref<TweenScale> TweenScaleBoss, TweenScaleAvatarRoot;

  RecordPtr<AvatarInst> MasterAvatarInst;
  RowList<UIAvatarItem> m_boss_item_list;
  Ref<UIAvatarItem> m_chosen_item;
  Ref<Label> m_horse_skill_tips;  // name of the horse's skill
  bool m_paused = false;
  bool m_is_scrolling_bosses = false;

  FIELDS(UIBattlePrepare, CountdownTime, UILabelTime, UIBtnStart, UIBtnQuit)
  OPTIONAL_FIELDS(UIBattlePrepare, UILabelTips, UILabelCurBoss, UISpriteCurBoss, UISpriteHorseBG, InfoRoot, EmptyItem,
                  PrefabBossItem, BossRoot, HorseRoot, UIScrollViewBoss, PrefabHorseItem, HorseSkillRoot,
                  PrefabSkillTips, AvatarRoot, UIPriceItemPower, UIBtnAddPower, UIBtnEmptyBoss, UIBtnPrev, UIBtnNext,
                  TweenScaleBG, TweenScaleBoss, TweenScaleAvatarRoot)
  OPERATIONS(UIBattlePrepare, OnClickStart, OnClickReturnHome, OnClickAddPower, OnClickEmptyBoss, OnClickReturnToList,
             OnClickPrev, OnClickNext)
};
