#pragma once

#include <string>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"
#include "ui/common/cards/HoldInfo.h"

class Avatar;
class AvatarInst;
class Building;
class EffectBase;
class UICommonAttribItem;
class UIGameBehavier;
class UIHomeSkillBlock;
class UINums;
class UIPriceItem;
enum class CostText;
class UIWarriorItemSlot;
struct AvatarData;

// The card of a hero, a warrior or a boss, in every size from an icon in a list to the living figure with all its
// numbers: a template has the widgets that it wants, and the card fills those. It keeps itself up to date.
//
// Templates: UIAvatarItemSmall, UIAvatarItem (with the name), UIAvatarItemWide, UIAvatarItemModel.
class UIAvatarItem : public Component {
 public:
  // Of a record, or of the row of one who is not recruited yet. A card may be given another at any time.
  void Create(Building* owner, UIGameBehavier* owner_ui, AvatarInst* inst);
  void Create(Building* owner, UIGameBehavier* owner_ui, const AvatarData& avatar_data);

  void UpdateStatus();
  void UpdateAttribes();  // only the rows of numbers, and the battle point
  void UpdateNums();      // only the red dot
  void ChangeSelection(bool selected);
  void TintIcon(const Color& color);  // also after it has been selected
  void DarkenIcon();                  // to the silhouette of somebody whom one does not have
  void OnClickItem();                 // opens the warrior's panel, or asks whether to recruit a boss

  RecordPtr<AvatarInst> MyInst;
  const AvatarData* MyData = nullptr;
  Ref<Building> OwnerBuilding;
  bool IsSelected = false;
  Color DefaultIconColor;  // of a card with SelectGray while it is not selected
  float ScaleSize = 1;     // for those who place something over the figure

  // The figure, where the template has a ModelRoot
  Avatar* MyAvatar() const { return m_cloned_avatar.Get(); }
  void UpdateMesh();
  void OnClickAvatar();  // its next skill, then its attack, then a walk
  void PlaySkillAction(int skill_id);
  void ShowOnHorse(int horse_id);

  // Dragging, in a panel that is an AvatarCardOwner. The first two are raised by the pressed card, the last by its
  // copy.
  Event<UIAvatarItem& /*pressed*/, UIAvatarItem& /*copy*/> OnUIAvatarItemDragStart, OnUIAvatarItemDragComplete;
  Event<UIAvatarItem* /*pressed; null when it is gone*/> OnUIAvatarItemDragCopyMoveBackDone;
  void CreateDragCopy(UIAvatarItem& press_item, AvatarInst& inst, const Vec3& target_pos);
  // A new place of the scene for a copy. Unless it is still the first way, the copy ends there.
  void ResetDragCopyStatus(const Vec3& target_pos, float time, bool is_first);
  void SetItemComponetStatus(bool is_active);  // what the pressed card does not show while its copy is out
  bool LastReleasePress() const { return m_hold.LastReleasePress; }

  // What owners fill, tint or point at
  Ref<Button> UIBtnMsgClick;
  Ref<Sprite> UISpriteIcon, UISpriteIconBG, UISpriteBG;
  Ref<Label> UILabelName, UILabelGrade, UILabelCost, LabelInTeam, LabelRecuitNumber;
  Ref<SceneObject> ModelRoot;
  std::vector<Ref<Sprite>> StarList;
  std::vector<Ref<UIHomeSkillBlock>> SkillList;

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override;
  void Pressed(bool pressed) override;

  void Bind(Building* owner, UIGameBehavier* owner_ui, AvatarInst* inst, const AvatarData* row);
  bool IsRecruited() const;
  bool IsOf(int avatar_inst_id) const;
  void OnAvatarChanged(int avatar_inst_id);
  void OnRecruitAvatarInstData(bool ret, AvatarInst* avatar_inst);
  void OnRecruitConfirm(bool confirm);
  void FitModel();

  // UIAvatarItemStatus.cpp
  void ShowIdentity();
  void ShowQuality();
  void ShowRanks();
  void ShowSkills();
  void ShowStarRow(const std::vector<Ref<Sprite>>& list, const Ref<SceneObject>& root, int count, bool show_left);
  std::string ShowGrowthCosts();  // both give the state line
  std::string ShowRecruitCost();
  void ShowCost(const Ref<UIPriceItem>& chip, int product_id, int need, CostText text);
  void ShowPower();

  // UIAvatarItemAttribs.cpp
  void ShowStarGains();
  void ShowFirstAttribs();
  void ShowBattlePoint();

  // UIAvatarItemDrag.cpp
  void CheckMouseDraging(Vec2 first_press_pos);
  void MoveDragCopy(float seconds);

  bool HideWhenOtherOpen = false;  // the figure, while there is a mask
  bool AlwaysShowPower = false;
  bool SelectGray = false;
  bool PressPopup = true;
  bool ShowLeftStar = false;         // stars not yet earned are dark instead of hidden
  float MostModelHeight = 0;         // a taller figure is shrunk to it; 0 for no limit
  float BattlePointRefleshTime = 1;  // seconds of counting up

  Ref<Sprite> UISpriteTitleBG, UISpriteSelect, UISpriteCatalog, UISpriteCatalogBG, UISpritePower;
  Ref<Label> UILabelCatalog, UILabelColorName, UILabelInfo, UILabelPoint, UILabelLevel, UILabelRebirth,
      UILabelGradeNext, UILabelNextColorName, UILabelLockTitle, UILabelSpirit, UILabelHeroExp, UILabelPower,
      UILabelPowerRecoverTime, UILabelNoPowerTips;
  Ref<ProgressBar> UISliderSpirit, UIProcessBarExp, UISliderPower;
  Ref<UINums> UINumsUp;
  Ref<UIPriceItem> UIPriceItemRecruit, UIPriceItemUpgrade, UIPriceItemEvolution;
  Template<EffectBase> PrefabEffectSelect;
  Template<SceneObject> PrefabStar;  // for a root, where there is no list of stars
  Ref<SceneObject> StarRoot, NextStarRoot;
  std::vector<Ref<Sprite>> NextStarList, UISpriteNumList;
  std::vector<Ref<UIWarriorItemSlot>> EvoItemList;
  std::vector<Ref<UICommonAttribItem>> AttribMainList, AttribMainList2, AttribUpStarList, AttribFirstList,
      AttribPowerDownList;

  Ref<UIGameBehavier> m_owner_ui;
  bool m_is_shown_once = false;
  bool m_can_recruit = false;
  bool m_shows_quality = false;
  Ref<EffectBase> m_effect_select;

  bool m_knows_battle_point = false;  // the label shows that of this avatar, and can count on from it
  TimedCall m_counting;

  Ref<Avatar> m_cloned_avatar;
  int m_cur_played_skill_index = -1;
  bool m_is_play_idle = true;

  HoldInfo m_hold;
  TimedCall m_drag_check;
  Ref<UIAvatarItem> m_obj_drag_info;  // its copy
  struct Flight {                     // of a copy
    Ref<UIAvatarItem> Pressed;
    Vec3 Target;
    float Seconds = 0, Progress = 0;  // without seconds the card is no copy
    bool FollowsFinger = true;
  } m_flight;

  FIELDS(UIAvatarItem, HideWhenOtherOpen, AlwaysShowPower, SelectGray, PressPopup, ShowLeftStar, MostModelHeight,
         BattlePointRefleshTime, ScaleSize)
  OPTIONAL_FIELDS(UIAvatarItem, UIBtnMsgClick, UISpriteIcon, UISpriteIconBG, UISpriteBG, UISpriteTitleBG,
                  UISpriteSelect, UISpriteCatalog, UISpriteCatalogBG, UISpritePower, UILabelName, UILabelGrade,
                  UILabelCost, LabelInTeam, LabelRecuitNumber, UILabelCatalog, UILabelColorName, UILabelInfo,
                  UILabelPoint, UILabelLevel, UILabelRebirth, UILabelGradeNext, UILabelNextColorName, UILabelLockTitle,
                  UILabelSpirit, UILabelHeroExp, UILabelPower, UILabelPowerRecoverTime, UILabelNoPowerTips,
                  UISliderSpirit, UIProcessBarExp, UISliderPower, UINumsUp, UIPriceItemRecruit, UIPriceItemUpgrade,
                  UIPriceItemEvolution, PrefabEffectSelect, PrefabStar, StarRoot, NextStarRoot, ModelRoot, StarList,
                  NextStarList, UISpriteNumList, SkillList, EvoItemList, AttribMainList, AttribMainList2,
                  AttribUpStarList, AttribFirstList, AttribPowerDownList)
  OPERATIONS(UIAvatarItem, OnClickItem, OnClickAvatar)
};
