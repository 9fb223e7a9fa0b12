#pragma once

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class MailInst;
class UIMailItem;

// The player's mails, the oldest on top. A page of the hub, or on its own.
class UIMailBox : public Component {
 public:
  void RemoveMail(const MailInst& inst);
  void CloseUI();

 private:
  void Start() override;
  void UpdateMailList();
  void UpdateListPosition(bool animated);
  void OpenMail(MailInst& mail);
  void OnClickMessages();

  Ref<SceneObject> ItemRoot, EmptyListTip;
  Ref<SceneObject> OwnFrame;  // outside the hub
  Template<UIMailItem> PrefabMailItem, PrefabMailContent;

  RowList<UIMailItem> m_item_obj_list;
  Ref<UIMailItem> m_cur_mail_content;

  FIELDS(UIMailBox, ItemRoot, PrefabMailItem, PrefabMailContent)
  OPTIONAL_FIELDS(UIMailBox, EmptyListTip, OwnFrame)
  OPERATIONS(UIMailBox, CloseUI, OnClickMessages)
};
