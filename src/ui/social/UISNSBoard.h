#pragma once

#include <vector>

#include "platform/scene/Template.h"
#include "platform/ui/Ui.h"
#include "ui/social/SNSType.h"

// The hub: slides in at the left edge with chat, mail or friends. It is no framed panel, and makes way for each of
// them.
class UISNSBoard : public Component {
 public:
  static inline Event<UISNSBoard&, bool /*closed*/> OnUISNSBoardOpenAndClose;

  static UISNSBoard* Current();  // one that slides out counts as none
  static void CloseIfOpen();

  void Create(SNSType stype);
  void OnClickClose();
  SceneObject* CurUISNSBoardContentObj() const { return m_cur_content_obj.Get(); }
  template <class Content>
  Content* CurContent() const {
    return m_cur_content_obj ? m_cur_content_obj->Get<Content>() : nullptr;
  }

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void OnClickTab();

  Ref<SceneObject> Drawer;  // all that slides
  Ref<SceneObject> ContentRoot;
  std::vector<Ref<Button>> TabList;  // both by SNSType
  std::vector<Template<SceneObject>> PrefabContentList;

  Ref<SceneObject> m_cur_content_obj;
  long m_content_since = 0;  // a frame
  bool m_is_closing = false;

  FIELDS(UISNSBoard, Drawer, ContentRoot, TabList, PrefabContentList)
  OPERATIONS(UISNSBoard, OnClickClose, OnClickTab)
};
