#pragma once

#include <vector>

#include "platform/scene/Template.h"
#include "platform/ui/Ui.h"
#include "ui/social/SNSType.h"

// The social panel, with one tab each for chat, mail and friends. It slides in from the left, and leaves the village
// visible.
class UISNSBoard : public Component {
 public:
  static inline Event<UISNSBoard&, bool /*closed*/> OnUISNSBoardOpenAndClose;

  static UISNSBoard* Current();  // null if the panel is not open, or is sliding out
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
  bool HasTextField() const;

  Ref<SceneObject> Drawer;  // the whole visible panel, which slides in when it opens, and out when it closes
  Ref<SceneObject> ContentRoot;
  std::vector<Ref<Button>> TabList;  // tabs and pages are in the order of SNSType
  std::vector<Template<SceneObject>> PrefabContentList;

  Ref<SceneObject> m_cur_content_obj;
  long m_frame_of_opening = 0;  // the frame in which the present page was opened
  bool m_is_closing = false;

  FIELDS(UISNSBoard, Drawer, ContentRoot, TabList, PrefabContentList)
  OPERATIONS(UISNSBoard, OnClickClose, OnClickTab)
};
