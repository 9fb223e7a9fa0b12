#include "ui/social/messages/UIMailBox.h"

#include <algorithm>

#include "app/Common.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/social/MailInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/UIMailItem.h"
#include "ui/social/messages/UIMessageList.h"

COMPONENT(UIMailBox)

void UIManager::ShowUIMailBoxBoard() { Show<UIMailBox>(); }

void UIManager::CloseUIMailBoxBoard() { Close<UIMailBox>(); }

// Lists the mails that the client has, or requests them if it has none.
void UIMailBox::Start() {
  const bool is_own_panel = !GetAbove<UISNSBoard>();
  SetShown(OwnFrame, is_own_panel);
  if (is_own_panel) Opened::Add(*this, [this] { CloseUI(); });  // for the Back key
  Listen(SocialMessages::OnGetMailListData, [this](const std::vector<MailInst*>& mail_list) {
    if (!mail_list.empty()) UpdateMailList();
  });
  UpdateMailList();
  if (m_item_obj_list.empty()) SocialMessages::SubmitGetTribeMailList(AccountInfo::TribeInstID);
}

// Creates a row for each mail, the oldest at the top. A tap on a row opens its mail.
void UIMailBox::UpdateMailList() {
  std::vector<MailInst*> mails;
  if (const TribeInst* own = AccountInfo::MyTribe()) mails = own->MailInstList();
  std::ranges::stable_sort(mails, {}, &MailInst::CreateTimeOA);
  m_item_obj_list.Rebuild(PrefabMailItem, ItemRoot, mails, [this](UIMailItem& row, MailInst* mail) {
    row.Create(*this, *mail);
    if (row.UIBtnClick) row.Listen(row.UIBtnClick->OnClick, [this, &row] { OpenMail(*row.MyInst()); });
  });
  UpdateListPosition(/*animated=*/false);
}

// Puts the rows below each other. If `animated` is set, they glide to their places, for example when a mail was
// deleted.
void UIMailBox::UpdateListPosition(bool animated) {
  constexpr float RowHeight = 106, SpringStrength = 8;
  Vec3 place;
  for (const Ref<UIMailItem>& row : m_item_obj_list) {
    if (animated) {
      Spring::Begin(row->Object(), place, SpringStrength);
    } else {
      row->Object().Position = place;
    }
    place.y -= RowHeight;
  }
  SetShown(EmptyListTip, m_item_obj_list.empty());
}

// Opens the mail in its own panel. If no mails are left when the mail closes, the mailbox closes, too.
void UIMailBox::OpenMail(MailInst& mail) {
  if (m_cur_mail_content) m_cur_mail_content->Object().Destroy();
  m_cur_mail_content = PrefabMailContent.Create(Common::Instance->UILayer());
  if (!m_cur_mail_content) return;
  UIManager::IgnoreEarlyTaps(m_cur_mail_content->Object());
  m_cur_mail_content->Create(*this, mail);
  Listen(m_cur_mail_content->OnUIMailItemClosed, [this] {
    if (m_item_obj_list.empty()) CloseUI();
  });
}

// Removes the row of a deleted mail. If it was the last one, the social panel closes.
void UIMailBox::RemoveMail(const MailInst& inst) {
  UIMailItem* row = m_item_obj_list.Find([&inst](const UIMailItem& each) { return each.MyInst()->ID == inst.ID; });
  if (row) m_item_obj_list.Remove(*row);
  UpdateListPosition(/*animated=*/true);
  if (m_item_obj_list.empty()) UISNSBoard::CloseIfOpen();
}

void UIMailBox::CloseUI() {
  if (m_cur_mail_content) m_cur_mail_content->Object().Destroy();
  Object().Destroy();
}

void UIMailBox::OnClickMessages() {
  UIManager::ClearUIs();
  UIManager::Replace<UIMessageBoard>();
}
