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

// The card of an avatar: a hero, a warrior or a boss. Each layout file contains only some of the widgets below.
class UIAvatarItem : public Component {
 public:
  // Shows an avatar, in place of the last one if there was one. The second form is for avatars without a record, such
  // as those that the player can recruit.
  void Create(Building* owner, UIGameBehavier* owner_ui, AvatarInst* inst);
  void Create(Building* owner, UIGameBehavier* owner_ui, const AvatarData& avatar_data);
  void Create(AvatarInst* inst) { Create(nullptr, nullptr, inst); }

  void UpdateStatus();
  void UpdateAttribes();  // updates only the rows of numbers and the battle points
  void UpdateNums();      // updates only the red badge
  void ChangeSelection(bool selected);
  void TintIcon(const Color& color);
  void DarkenIcon();   // shows only the silhouette, for an avatar that the player does not have
  void OnClickItem();  // opens the panel of the avatar, or asks whether to recruit a boss

  RecordPtr<AvatarInst> MyInst;
  const AvatarData* MyData = nullptr;
  Ref<Building> OwnerBuilding;
  bool IsSelected = false;
  Color DefaultIconColor;  // the colour of the icon while the card is not selected
  float ScaleSize = 1;     // is not used

  // The animated figure, if the template has a ModelRoot
  Avatar* MyAvatar() const { return m_cloned_avatar.Get(); }
  void UpdateMesh();
  // Taps on the figure show its movements in turn: the active skills, then the normal attack, then walking.
  void OnClickAvatar();
  void PlaySkillAction(int skill_id);
  void ShowOnHorse(int horse_id);

  // While the player drags a card, it stays in its place, and a copy follows his finger. The card raises these events:
  Event<UIAvatarItem& /*pressed*/, UIAvatarItem& /*copy*/> OnUIAvatarItemDragStart, OnUIAvatarItemDragComplete;
  // The copy of a dragged card raises this event when it has come to rest after the drop.
  Event<UIAvatarItem* /*pressed, or null if it was destroyed*/> OnUIAvatarItemDragCopyMoveBackDone;
  void CreateDragCopy(UIAvatarItem& press_item, AvatarInst& inst, const Vec3& target_pos);
  // Lets the copy of a dragged card fly to target_pos within `time` seconds, and disappear there. With follows_finger,
  // the copy flies to the player's finger instead, and then follows it.
  void ResetDragCopyStatus(const Vec3& target_pos, float time, bool follows_finger = false);
  void SetItemComponetStatus(bool is_active);  // false hides most parts of the card, true shows them again
  bool LastReleasePress() const { return m_hold.LastReleasePress; }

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
  void ShowStarRows();
  void ShowSkills();
  // With show_left, the stars that the avatar has not earned yet are shown, too, but dark.
  void ShowStarRow(const std::vector<Ref<Sprite>>& list, const Ref<SceneObject>& root, int count,
                   bool show_left = false);
  // The next two functions return a hint for the player, which UILabelLockTitle shows.
  std::string ShowGrowthCosts();
  std::string ShowRecruitCost();
  void ShowCost(const Ref<UIPriceItem>& widget, int product_id, int need, CostText text);
  void ShowPower();

  // UIAvatarItemAttribs.cpp
  void ShowStarGains();
  void ShowBasicAttribs();
  void ShowHitPointsOfTiredBoss();
  void ShowBattlePoint();
  void CountUpBattlePoint(int from, int to);

  // UIAvatarItemDrag.cpp
  void StartPress();
  void EndPress();
  void CheckMouseDraging(Vec2 first_press_pos);
  bool IsInMiddleOfIcon(Vec2 pixels) const;
  void MoveDragCopy(float seconds);

  bool HideWhenOtherOpen = false;    // hides the animated figure when a UIBaseMask opens, until one closes
  bool AlwaysShowPower = false;      // shows the power even if it is full
  bool SelectGray = false;           // shows the icon in grey while the card is selected
  bool PressPopup = true;            // describes the avatar while the player presses the card
  bool ShowLeftStar = false;         // darkens the stars that are not earned yet instead of hiding them
  float MostModelHeight = 0;         // shrinks taller figures to this height; 0: no limit
  float BattlePointRefleshTime = 1;  // seconds in which the battle points count up to a new value

  Ref<Sprite> UISpriteTitleBG, UISpriteSelect, UISpriteCatalog, UISpriteCatalogBG, UISpritePower;
  Ref<Label> UILabelCatalog, UILabelColorName, UILabelInfo, UILabelPoint, UILabelLevel, UILabelRebirth,
      UILabelGradeNext, UILabelNextColorName, UILabelLockTitle, UILabelSpirit, UILabelHeroExp, UILabelPower,
      UILabelPowerRecoverTime, UILabelNoPowerTips;
  Ref<ProgressBar> UISliderSpirit, UIProcessBarExp, UISliderPower;
  Ref<UINums> UINumsUp;
  Ref<UIPriceItem> UIPriceItemRecruit, UIPriceItemUpgrade, UIPriceItemEvolution;
  Template<EffectBase> PrefabEffectSelect;
  // The template of a single star, for cards whose lists StarList and NextStarList are empty. The card then creates its
  // stars from this template, below StarRoot and NextStarRoot.
  Template<SceneObject> PrefabStar;
  Ref<SceneObject> StarRoot, NextStarRoot;
  std::vector<Ref<Sprite>> NextStarList, UISpriteNumList;
  std::vector<Ref<UIWarriorItemSlot>> EvoItemList;
  std::vector<Ref<UICommonAttribItem>> AttribMainList, AttribMainList2, AttribUpStarList, AttribFirstList,
      AttribPowerDownList;

  Ref<UIGameBehavier> m_owner_ui;
  bool m_has_started = false;
  bool m_can_recruit = false;
  bool m_has_shown_warrior = false;
  Ref<EffectBase> m_effect_select;

  bool m_point_label_shows_this_avatar = false;
  TimedCall m_counting;

  Ref<Avatar> m_cloned_avatar;  // the animated figure
  // Index of the movement that the last tap on the figure has played. -1: the next tap plays the first movement.
  int m_cur_played_skill_index = -1;
  bool m_is_play_idle = true;  // if false, Step plays the animation "Idle" when the current one has ended

  HoldInfo m_hold;
  TimedCall m_drag_check;
  Ref<UIAvatarItem> m_obj_drag_info;  // the copy of this card that the player drags
  // How this card moves if it is the copy of a dragged card
  struct Flight {
    Ref<UIAvatarItem> Pressed;  // the original card, which stays in its place
    Vec3 Target;                // the finger or, after the drop, the place where the copy disappears
    float Seconds = 0;          // duration of the flight to Target; 0 if this card is not a copy
    float Progress = 0;         // 0 at the start, 1 or more after `Seconds`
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
