#pragma once

#include <string>
#include <vector>

#include "ui/common/UIBuilding.h"

class ClipPlayer;

// One speech bubble of the development figure: the tips of one step, one after the other, or an idle remark.
class UIDevelopTipText : public Component {
 public:
  void Create(bool can_develop, int avatar_id, const std::string& text);

 private:
  void Destroyed() override;
  void Open();
  void OnTweenInitFinish();
  void OnTweenTextFinish();
  void ShowText(std::string_view text);

  bool m_can_develop = false;

  Ref<Sprite> UiSpriteIcon, UiSpriteBG;
  Ref<Label> UILabelText;
  Ref<TweenScale> TweenScaleBG;
  FIELDS(UIDevelopTipText, UiSpriteIcon, UiSpriteBG, UILabelText)
  OPTIONAL_FIELDS(UIDevelopTipText, TweenScaleBG)
};

// The log of all that the development has done, a paragraph for each step.
class UIBuildingDevelop : public UIBuilding {
 public:
  struct Paragraph {
    std::string WarriorID, Text;
    bool operator==(const Paragraph&) const = default;
  };
  static std::vector<Paragraph> Paragraphs(const std::vector<std::string>& tips);

 private:
  void Start() override;

  Ref<Label> LabelInfo;  // while the log is empty
  Template<SceneObject> PrefabDevelopItem;
  Ref<Grid> UIGridRoot;
  FIELDS(UIBuildingDevelop, LabelInfo, PrefabDevelopItem, UIGridRoot)
};

// The little figure that switches the warriors' automatic development on and off. It walks while that is on.
class UIBtnDevelop : public Component {
 public:
  void OnClickIcon();
  void OnClickLogInfo();
  void SetIconStatus(bool show);
  SceneObject* ShowTip(bool can_develop, int avatar_id, const std::string& texts);

  SceneObject* GetSpiriteObj() const { return m_obj_spirite.Get(); }
  bool IsShow() const { return m_b_show; }

  Ref<SceneObject> ObjBtnBG;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void ShowState();
  void TellManager();

  Template<SceneObject> PrefabNpc03;
  Template<UIDevelopTipText> PrefabDevelopTip;
  Ref<Label> LabelState;
  Ref<Sprite> UISpriteBG, UISpriteLog;

  Ref<SceneObject> m_obj_spirite;
  bool m_b_developing = false, m_b_show = true;
  bool m_has_room = true;  // for its words, where the social buttons stand while their hub is open

  OPTIONAL_FIELDS(UIBtnDevelop, PrefabNpc03, PrefabDevelopTip, LabelState, UISpriteBG, UISpriteLog, ObjBtnBG)
  OPERATIONS(UIBtnDevelop, OnClickIcon, OnClickLogInfo)
};
