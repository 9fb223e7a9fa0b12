#pragma once

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class MailInst;
class UIMailItem;

// Lists the player's mails, the oldest at the top. It is a page of the social panel (UISNSBoard), or a panel of its
// own.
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
  Ref<SceneObject> OwnFrame;  // a frame around the list, shown only if the list is not part of the social panel
  Template<UIMailItem> PrefabMailItem, PrefabMailContent;

  RowList<UIMailItem> m_item_obj_list;
  Ref<UIMailItem> m_cur_mail_content;

  FIELDS(UIMailBox, ItemRoot, PrefabMailItem, PrefabMailContent)
  OPTIONAL_FIELDS(UIMailBox, EmptyListTip, OwnFrame)
  OPERATIONS(UIMailBox, CloseUI, OnClickMessages)
};
