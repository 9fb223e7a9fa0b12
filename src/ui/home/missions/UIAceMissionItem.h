#pragma once

#include <string>

#include "platform/ui/Ui.h"
#include "ui/home/missions/MissionIcon.h"

class EffectBase;
class MissionBase;
class UIAceMissionBoard;
class UINums;

// A mission in the list at the side of the heads-up display (UIAceMissionBoard). A tip beside it shows the name of a
// new mission.
class UIAceMissionItem : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // Doing: the guide hand has begun to show the way to the goal, or an upgrade that the mission asks for is running.
  ENUM(AceState, None = 0, New = 1, Doing = 3, Achieved = 9)

  void Create(UIAceMissionBoard& owner, MissionBase& mission);
  AceState CurAceState() const { return m_cur_acestate; }

  Ref<MissionBase> MyMission;
  Ref<Button> UIBtnBG;

 private:
  void Created() override;
  void Step(float seconds) override;

  void ListenTo(MissionBase& mission);
  void OnMissionCanAction();
  void ShowState(AceState state);
  void ShowEffect(bool shown);
  void SetTips(const std::string& text);
  void OpenTips();
  void CloseTips();
  void OnTipsMoved();

  void OnClickItem();
  void DoClickItem();

  Ref<Sprite> UISpriteIcon, UISpriteAchieved, UISpriteTipsBG;
  Ref<Label> UILabelTips;
  Ref<UINums> UINumsIcon;
  Ref<TweenScale> TweenScaleTips;
  Template<SceneObject> PrefabEffectPoint;

  Ref<UIAceMissionBoard> m_owner;
  MissionIcon m_icon;
  AceState m_cur_acestate;
  bool m_last_can_action = false;  // the previous value of MyMission->CanAction
  bool m_tips_closed = true;
  bool m_wait_show_tips = false;  // whether a tip waits until the heads-up display is visible
  float m_wait_tick = 0;          // seconds for which the heads-up display has been visible while the tip waits
  TimedCall m_wait_to_close;
  Ref<EffectBase> m_effect_point;

  OPTIONAL_FIELDS(UIAceMissionItem, UIBtnBG, UISpriteIcon, UISpriteAchieved, UISpriteTipsBG, UILabelTips, UINumsIcon,
                  TweenScaleTips, PrefabEffectPoint)
  OPERATIONS(UIAceMissionItem, OnClickItem)
};
