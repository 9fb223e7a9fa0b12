#pragma once

#include "platform/ui/Ui.h"

class MissionBase;

// A line on the heads-up display with the name of the current story mission. A tap usually starts the mission.
class UIMissionStoryBoard : public Component {
 public:
  void Initial();  // looks for a story mission, unless one is shown already

 private:
  void Created() override;

  void ShowMission(MissionBase* mission);  // null hides the line
  void SetVisible(bool visible);
  void OnClickBoard();

  Ref<Label> UILabelInfo;
  Ref<Sprite> UISpriteBG, UISpriteBorder, UISpriteIcon;
  Ref<MissionBase> MyMission;

  FIELDS(UIMissionStoryBoard, UILabelInfo, UISpriteBG)
  OPTIONAL_FIELDS(UIMissionStoryBoard, UISpriteBorder, UISpriteIcon)
  OPERATIONS(UIMissionStoryBoard, OnClickBoard)
};

// A component for the button that opens the missions. It plays a short animation when MissionManager::OnMissionInsert
// is raised. At present, no code raises this event, and no template contains the component.
class UIMissionButton : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Start() override;
  void OnMissionInsert();
  void CloseMissionItem();

  Template<SceneObject> PrefabMissionItem;
  Ref<SceneObject> m_cur_mission_obj;

  OPTIONAL_FIELDS(UIMissionButton, PrefabMissionItem)
};
