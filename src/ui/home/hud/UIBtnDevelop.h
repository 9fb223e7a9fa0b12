#pragma once

#include <string>
#include <vector>

#include "ui/common/UIBuilding.h"

class ClipPlayer;

// A speech bubble beside the develop button. It shows tips about the improvement of a warrior, one after the other, or
// a remark that no warrior can be improved.
class UIDevelopTipText : public Component {
 public:
  // Shows a text and a portrait of the warrior who says it. If can_develop is true, `text` contains his row ID, as in
  // "text;100500". Otherwise avatar_id is his row ID.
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

// The log of the automatic improvements of warriors, with one paragraph for each improvement.
class UIBuildingDevelop : public UIBuilding {
 public:
  struct Paragraph {
    std::string WarriorID, Text;
    bool operator==(const Paragraph&) const = default;
  };
  static std::vector<Paragraph> Paragraphs(const std::vector<std::string>& tips);

 private:
  void Start() override;
  void AddEntry(const Paragraph& paragraph);

  Ref<Label> LabelInfo;  // is shown if the log is empty
  Template<SceneObject> PrefabDevelopItem;
  Ref<Grid> UIGridRoot;
  FIELDS(UIBuildingDevelop, LabelInfo, PrefabDevelopItem, UIGridRoot)
};

// The develop button, which switches the automatic improvement of warriors on and off. It shows a small figure that
// walks while the improvement is on.
class UIBtnDevelop : public Component {
 public:
  void OnClickIcon();
  void OnClickLogInfo();
  void SetIconStatus(bool show);  // shows or hides the sprites UISpriteBG and UISpriteLog
  SceneObject* ShowTip(bool can_develop, int avatar_id, const std::string& texts);  // opens a UIDevelopTipText

  SceneObject* GetSpiriteObj() const { return m_figure.Get(); }
  bool IsShow() const { return m_is_hud_shown; }

  Ref<SceneObject> ObjBtnBG;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void ShowFigure();
  void ShowState();
  void InformManager();

  Template<SceneObject> PrefabNpc03;
  Template<UIDevelopTipText> PrefabDevelopTip;
  Ref<Label> LabelState;
  Ref<Sprite> UISpriteBG, UISpriteLog;

  Ref<SceneObject> m_figure;
  bool m_is_developing = false;
  bool m_is_hud_shown = true;  // whether the heads-up display, which contains the button, is visible
  bool m_has_room = true;      // whether texts fit beside the button; false while the board with the chat is open

  OPTIONAL_FIELDS(UIBtnDevelop, PrefabNpc03, PrefabDevelopTip, LabelState, UISpriteBG, UISpriteLog, ObjBtnBG)
  OPERATIONS(UIBtnDevelop, OnClickIcon, OnClickLogInfo)
};
