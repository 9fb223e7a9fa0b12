#pragma once

#include <vector>

#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/touch/LongPress.h"
#include "ui/common/UIBuilding.h"

class EffectBase;
class UIAvatarItem;
class UIHomeSkillBlock;
class UINums;
class UIPriceItem;
class UIWarriorItemSlot;
class UIWarriorUpMain;

// The panel of one warrior or boss, with all that can be done for him, and a strip that leads to the others. One who is
// not recruited yet is shown by a temporary record.
class UIWarriorUpgrade : public UIBuilding {
 public:
  static inline Event<UIWarriorUpgrade&, bool /*opened*/> OnUIWarriorUpgradeOpened;  // also for another avatar or view
  static inline Event<UIWarriorUpgrade&> OnUIWarriorUpgradeListFinish;               // the strip has its last card

  using UIBuilding::Create;
  void Create(Building* owner, UIWarriorUpMain* owner_ui, AvatarInst& avatar_inst);
  void Create(Building* owner, UIWarriorUpMain* owner_ui, const AvatarData& avatar_data);
  void Create(Building* owner, AvatarType atype);  // begins with the first of the strip

  void UpdateStatus();
  void CloseUI() override;  // and the list that it was opened from
  void CloseUI(bool leave_owner_on);
  void PlayHighlightEffect(SceneObject* parent);
  void ClearHighlightEffect();

  AvatarInst* MyInst() const { return m_avatar_inst; }
  bool IsTempInst() const { return !m_avatar_inst || !m_avatar_inst->Permanent; }
  const RoleStarGrowthData* UpStarData() const;
  const RowList<UIAvatarItem>& AvatarItemList() const { return m_avatar_item_list; }

  bool IsShowSkill = false;
  Ref<UIAvatarItem> AvatarRoot;
  std::vector<Ref<UIWarriorItemSlot>> EvoItemList;
  Ref<Button> UIBtnAvatarUpgrade, UIBtnAddExp, UIBtnEvolution, UIBtnQuickEquip, UIBtnFeed, UIBtnUpStar, UIBtnRecruit,
      UIBtnShowSkill;
  Ref<UIPriceItem> UIPriceItemSoul;

 private:
  enum class View { Attribs, Bonuses, Skills, Race };

  void Created() override;
  void Start() override;
  void Destroyed() override;

  void Bind(Building* owner, UIWarriorUpMain* owner_ui);
  void ShowAvatar(AvatarInst* avatar);
  void ShowPreview(const AvatarData& row);
  bool IsShown(const AvatarInst* avatar) const { return avatar && m_avatar_inst && avatar->ID == m_avatar_inst->ID; }
  void UpdateNums();
  void Celebrate();

  void UpdateAvatarList(AvatarType atype);
  void OnClickAvatarItem(UIAvatarItem& card);
  void MarkShownCard();

  void ShowView(View view);
  void OnClickSwitchAtribute();
  void OnClickSwitchAtribute2() { ShowView(View::Bonuses); }
  void OnClickSwitcSkill();
  void OnClickSwitchZhongzhu() { ShowView(View::Race); }

  // UIWarriorUpgradeGrowth.cpp: grades, recruiting and stars
  void ListenToGrowth();
  void UpdateGradeSection();
  void UpdateSoulItem();
  void OnClickAvatarUpgrade();
  void OnClickAddExp();
  void OnPressAddExp(bool pressed);
  bool PourExp();
  void EndExpFlow();
  ProductStack SpiritCost() const;
  bool CanRecruit() const;
  void UpdateStarSection();
  void OnClickRecruitAvatar();
  void OnRecruitAvatarInstData(bool ret, AvatarInst* avatar);
  void OnClickAvatarPlusStar();
  void OnAvatarInstPlusStarData(AvatarInst* avatar, bool ret);
  void DropNewStar();
  void OnClickGetSpirit();

  // UIWarriorUpgradeItems.cpp: items, evolution and feeding
  void ListenToItems();
  void UpdateItemSection();
  void UpdateEvoButtonStatus();
  void OnClickQuickEquip();
  void OnClickAvatarEvolution();
  void OnClickAvatarFeed();
  void OnAvatarUseProductInSlot(AvatarInst& avatar, int slot, int product_id);
  void OnAvatarInstEvolution(AvatarInst& avatar);
  void TellGradeOfItems() const;
  void ShowFlyingItemsEffect();

  float AddExpPressTime = 0.2f, AddExpPressTick = 0.05f;  // seconds before experience flows, and between its portions
  Ref<UIHomeSkillBlock> SkillRoot;
  Ref<Label> UILabelTitle, UILabelCantUpTips, UILabelUpStarTips, UILabelRecruitTitle, UILabelNextGrade, UILabelEvoTips,
      UILabelReincarnation;
  Ref<Button> UIBtnShowAttribs, UIBtnShowBonus, UIBtnShowRace;
  Ref<ProgressBar> UISliderUpStar;
  Ref<UIPriceItem> UIPriceItemUpStar, UIPriceItemEvoWater;
  Ref<UINums> UINumsUpgrade, UINumsUpStar, UINumsEvolution, UINumsRecruit, UINumsSkillUpgrade;
  Template<EffectBase> PrefabEffectUpgrade, PrefabEffectHighlight, PrefabEffectFlyingItem;
  Template<UIAvatarItem> PrefabWarriorItem, PrefabBossItem;
  Ref<SceneObject> WarriorRoot, UpgradeRoot, UpStarRoot, EvoItemRoot, FeedItemRoot, FlyingEvoTargetRoot;
  Ref<SceneObject> ItemRootMain, ItemRootMain2, SkillRootObj, zhongzhuRootObj;  // the views
  std::vector<Ref<UIWarriorItemSlot>> FeedItemList;

  RecordPtr<AvatarInst> m_avatar_inst;
  TemporaryAvatar m_preview;
  RowList<UIAvatarItem> m_avatar_item_list;
  Ref<UIWarriorUpMain> m_owner_ui;
  Ref<UIGameBehavier> m_feed_info, m_warrior_levelup_confirm_info;
  Ref<Component> m_avatar_upgrade;  // the result of a star
  Ref<SceneObject> m_new_star;      // while it flies
  Ref<EffectBase> m_highlight_effect;
  TimedCall m_celebration;
  LongPress m_exp_press;
  int m_used_soul_count = 0;  // during this press, and not yet sent

  FIELDS(UIWarriorUpgrade, AddExpPressTime, AddExpPressTick)
  OPTIONAL_FIELDS(UIWarriorUpgrade, AvatarRoot, SkillRoot, EvoItemList, FeedItemList, UIBtnAvatarUpgrade, UIBtnAddExp,
                  UIBtnEvolution, UIBtnQuickEquip, UIBtnFeed, UIBtnUpStar, UIBtnRecruit, UIBtnShowSkill,
                  UIBtnShowAttribs, UIBtnShowBonus, UIBtnShowRace, UILabelTitle, UILabelCantUpTips, UILabelUpStarTips,
                  UILabelRecruitTitle, UILabelNextGrade, UILabelEvoTips, UILabelReincarnation, UISliderUpStar,
                  UIPriceItemUpStar, UIPriceItemSoul, UIPriceItemEvoWater, UINumsUpgrade, UINumsUpStar, UINumsEvolution,
                  UINumsRecruit, UINumsSkillUpgrade, PrefabEffectUpgrade, PrefabEffectHighlight, PrefabEffectFlyingItem,
                  PrefabWarriorItem, PrefabBossItem, WarriorRoot, UpgradeRoot, UpStarRoot, EvoItemRoot, FeedItemRoot,
                  FlyingEvoTargetRoot, ItemRootMain, ItemRootMain2, SkillRootObj, zhongzhuRootObj)
  OPERATIONS(UIWarriorUpgrade, OnClickSwitchAtribute, OnClickSwitchAtribute2, OnClickSwitcSkill, OnClickSwitchZhongzhu,
             OnClickAvatarUpgrade, OnClickAddExp, OnClickRecruitAvatar, OnClickAvatarPlusStar, OnClickGetSpirit,
             OnClickQuickEquip, OnClickAvatarEvolution, OnClickAvatarFeed)
};
