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

// The panel in which the player can upgrade, equip, feed or recruit a warrior or boss. A strip of cards leads to other
// avatars.
class UIWarriorUpgrade : public UIBuilding {
 public:
  // Also raised with `true` when the open panel changes to another avatar, when the player opens the tab for
  // attributes, and when he opens the tab for skills.
  static inline Event<UIWarriorUpgrade&, bool /*opened*/> OnUIWarriorUpgradeOpened;
  static inline Event<UIWarriorUpgrade&> OnUIWarriorUpgradeListFinish;  // the strip of cards is complete

  using UIBuilding::Create;
  void Create(Building* owner, UIWarriorUpMain* owner_ui, AvatarInst& avatar_inst);
  void Create(Building* owner, UIWarriorUpMain* owner_ui, const AvatarData& avatar_data);
  void Create(Building* owner, AvatarType atype);

  void UpdateStatus();
  void CloseUI() override;            // also closes the list of avatars from which this panel was opened
  void CloseUI(bool leave_owner_on);  // `true`: does not close the list of avatars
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
  void ShowTitle();
  void ShowPreview(const AvatarData& row);
  bool ShowsAvatar(const AvatarInst* avatar) const {
    return avatar && m_avatar_inst && avatar->ID == m_avatar_inst->ID;
  }
  void UpdateNums();
  void UpdateWithEffect();

  void UpdateAvatarList(AvatarType atype);
  void FillLastCard(UIAvatarItem& card, AvatarInst* avatar, const AvatarData& row);
  void OnClickAvatarItem(UIAvatarItem& card);
  void MarkShownCard();

  void ShowView(View view);
  void OnClickSwitchAtribute();
  void OnClickSwitchAtribute2() { ShowView(View::Bonuses); }
  void OnClickSwitcSkill();
  void OnClickSwitchZhongzhu() { ShowView(View::Race); }

  // UIWarriorUpgradeGrowth.cpp: grades, recruiting and stars
  void ListenToGrowth();
  void OnAvatarStartUpgradeData(AvatarInst* avatar, PayWith pay_with, bool ret);
  void UpdateGradeSection();
  void UpdateSoulItem();
  void OnClickAvatarUpgrade();
  void OnClickAddExp();
  void OnPressAddExp(bool pressed);
  bool AddExpForNextGrade();
  void SendUsedSouls();
  ProductStack SpiritCost() const;
  bool CanRecruit() const;
  void UpdateStarSection();
  void ShowStarTip();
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
  void FloatUpBonuses(const ProductData& item);
  void OnAvatarInstEvolution(AvatarInst& avatar);
  void WarnOfTooLowGrade() const;
  void ShowFlyingItemsEffect();

  // While the player holds the button for experience, the avatar gets one grade after the other.
  float AddExpPressTime = 0.2f, AddExpPressTick = 0.05f;  // seconds until the first grade, and from one to the next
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
  Ref<SceneObject> ItemRootMain, ItemRootMain2, SkillRootObj, zhongzhuRootObj;  // the tabs, ordered as in enum View
  std::vector<Ref<UIWarriorItemSlot>> FeedItemList;

  RecordPtr<AvatarInst> m_avatar_inst;
  TemporaryAvatar m_preview;  // owns m_avatar_inst if the avatar is not recruited yet
  RowList<UIAvatarItem> m_avatar_item_list;
  Ref<UIWarriorUpMain> m_owner_ui;
  Ref<UIGameBehavier> m_feed_info, m_warrior_levelup_confirm_info;
  Ref<Component> m_avatar_upgrade;  // the panel that presents a new star
  Ref<SceneObject> m_new_star;      // a copy of the star that shrinks into its place
  Ref<EffectBase> m_highlight_effect;
  TimedCall m_celebration;
  LongPress m_exp_press;
  int m_used_soul_count = 0;  // souls used in the present long press; the server does not know of them yet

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
