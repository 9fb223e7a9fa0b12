/*
 * Fills a mail template from a MailInst, as a list row or as a full panel, and handles its
 * buttons. Create must run first, because the button handlers read m_mail_inst without a check.
 * Collecting, deleting and following an island link all go through CollectAndDelete.
 */
#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/social/MailInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/common/TribeFetch.h"

class CombatInst;
class UIMailBox;
class UIPriceItem;

// A row in the list of mails, or a panel with a whole mail. Only the panel has a UILabelContent.
class UIMailItem : public UIGameBehavier {
 public:
  Event<> OnUIMailItemClosed;

  void Create(UIMailBox& owner, MailInst& inst);
  void CloseUI() override;
  MailInst* MyInst() const { return m_mail_inst; }

  Ref<Button> UIBtnClick;

 private:
  // Rows skip the Created, Start and Destroyed steps of UIGameBehavier, which run only for the
  // panel.
  bool IsPanel() const { return static_cast<bool>(UILabelContent); }
  void Created() override;
  void Start() override;
  void Destroyed() override;

  std::string TextToShow(const std::string& text, std::size_t longest) const;
  void ShowAttachments();
  void MarkAsRead();
  // Also needs an ObjID above 0, so an island mail with ObjID 0 shows no go button.
  bool LinksTo(MailObjType type) const;  // the mail is about an object of that type, such as an island
  // Removes the row before the record, because RemoveMail finds the row by the mail's ID.
  bool CollectAndDelete();

  void OnClickReadMail() { CollectAndDelete(); }
  void OnClickDeleteMail() { CollectAndDelete(); }
  void OnClickGo();
  void OnClickReplay();
  void Replay(CombatInst& combat);

  Ref<Label> UILabelTitle, UILabelContent, UILabelTime, UILabelFrom, UILabelBtnText;
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIBtnReward, UIBtnGo, UIBtnReplay, UIBtnDelete;
  Ref<Grid> ItemRoot;
  Ref<SceneObject> UnreadMark;
  Template<UIPriceItem> PrefabPriceItem;

  RecordPtr<MailInst> m_mail_inst;
  Ref<UIMailBox> m_owner_box;
  RowList<UIPriceItem> m_item_list;
  TribeFetch m_fighters;

  FIELDS(UIMailItem, UILabelTitle, UILabelTime, UILabelFrom)
  OPTIONAL_FIELDS(UIMailItem, UILabelContent, UILabelBtnText, UISpriteIcon, UIBtnClick, UIBtnReward, UIBtnGo,
                  UIBtnReplay, UIBtnDelete, ItemRoot, UnreadMark, PrefabPriceItem)
  OPERATIONS(UIMailItem, OnClickReadMail, OnClickDeleteMail, OnClickGo, OnClickReplay)
};
