#pragma once

#include "platform/ui/Ui.h"

class MissionBase;

// The strip of the display that names the story mission, while there is one. A tap shows the way.
class UIMissionStoryBoard : public Component {
 public:
  void Initial();

 private:
  void Created() override;

  void Hold(MissionBase* mission);
  void SetVisible(bool visible);
  void OnClickBoard();

  Ref<Label> UILabelInfo;
  Ref<Sprite> UISpriteBG, UISpriteBorder, UISpriteIcon;
  Ref<MissionBase> MyMission;

  FIELDS(UIMissionStoryBoard, UILabelInfo, UISpriteBG)
  OPTIONAL_FIELDS(UIMissionStoryBoard, UISpriteBorder, UISpriteIcon)
  OPERATIONS(UIMissionStoryBoard, OnClickBoard)
};

// Lets a token flash over its button when a mission is inserted.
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
