#include "ui/social/messages/UIMailItem.h"

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/base/Texts.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/social/Social.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/UIMailBox.h"

COMPONENT(UIMailItem)

void UIMailItem::Created() {
  if (IsPanel()) UIGameBehavier::Created();
}

void UIMailItem::Start() {
  if (IsPanel()) UIGameBehavier::Start();
}

void UIMailItem::Destroyed() {
  if (IsPanel()) UIGameBehavier::Destroyed();
}

void UIMailItem::CloseUI() {
  UIGameBehavier::CloseUI();
  OnUIMailItemClosed();
}

// Shows the mail, as a row in the list or as a panel of its own. Only the panel marks the mail as read.
void UIMailItem::Create(UIMailBox& owner, MailInst& inst) {
  constexpr std::size_t LongestTitle = 30, LongestContent = 1000;  // letters
  m_owner_box = owner;
  m_mail_inst = &inst;
  SetText(UILabelTitle, TextToShow(inst.Title, LongestTitle));
  SetText(UILabelFrom, DisplayName(inst.FromName));
  SetText(UILabelTime, Common::GetTimeStringFromNow(inst.CreateTime()));
  ShowAttachments();
  SetShown(UIBtnGo, LinksTo(MailObjType::Island));
  SetShown(UIBtnReplay, LinksTo(MailObjType::Combat));

  const auto update_mark = [this] { SetShown(UnreadMark, m_mail_inst->MyState() == MailState::None); };
  update_mark();
  Listen(MailInst::OnMailInstChangeState, update_mark);
  if (!IsPanel()) return;
  UILabelContent->SetText(TextToShow(inst.Content, LongestContent));
  MarkAsRead();
}

// Tells the server that a mail without rewards was read. Reporting a mail with rewards would pay them at once, but the
// player collects them with a button.
void UIMailItem::MarkAsRead() {
  const bool is_unread = m_mail_inst->MyState() == MailState::None;
  const bool has_rewards = !m_mail_inst->RewardList().empty();
  if (is_unread && !has_rewards && Common::CheckCurrentMyTribe()) {
    SocialMessages::SubmitReadMail(m_mail_inst->ID, /*deleted=*/false);
  }
  m_mail_inst->ChangeState(MailState::Readed);
}

// Mails of the server may contain markup for colours. In mails of players, markup is shown as plain text.
std::string UIMailItem::TextToShow(const std::string& text, std::size_t longest) const {
  return m_mail_inst->MyType() == MailType::Sys ? text : DisplayText(text, longest);
}

// Shows the rewards in the mail, with a button that collects them. Without rewards, another button deletes the mail.
void UIMailItem::ShowAttachments() {
  const ProductStacks& stacks = m_mail_inst->RewardList();
  m_item_list.Rebuild(PrefabPriceItem, ItemRoot, stacks,
                      [](UIPriceItem& chip, const ProductStack& stack) { chip.Create(stack); });
  if (const ProductData* first = stacks.empty() ? nullptr : stacks.front().MyData()) {
    UIPriceItem::ShowIcon(UISpriteIcon, *first);
  } else {
    SetSprite(UISpriteIcon, "TaskUpgrade");
  }
  // In the present template, UILabelBtnText is the caption of UIBtnReward, which is hidden if there are no rewards. So
  // the player never sees the text "Close".
  SetText(UILabelBtnText, Texts::Get(stacks.empty() ? "Close" : "Receive"));
  SetShown(UIBtnReward, !stacks.empty());
  SetShown(UIBtnDelete, stacks.empty());
}

bool UIMailItem::LinksTo(MailObjType type) const { return m_mail_inst->ObjType() == type && m_mail_inst->ObjID > 0; }

// Deletes the mail and collects its rewards. Returns false if no request can be sent now.
bool UIMailItem::CollectAndDelete() {
  if (!CanSend()) return false;
  SocialMessages::SubmitReadMail(m_mail_inst->ID, /*deleted=*/true).OnConfirmed([rewards = m_mail_inst->RewardList()] {
    UIManager::ShowPopGetReward(rewards);
  });
  if (m_owner_box) m_owner_box->RemoveMail(*m_mail_inst);
  MailInfo::RemoveInst(*m_mail_inst, /*delete_db=*/true);
  CloseUI();
  return true;
}

// --- links ---

// Deletes the mail, and opens the sea map at the island that it is about.
void UIMailItem::OnClickGo() {
  if (!CollectAndDelete()) return;
  UISNSBoard::CloseIfOpen();
  if (LinksTo(MailObjType::Island)) UITaskBoard::LeadToIsland(m_mail_inst->ObjID);
}

// Shows the battle that the mail is about. Its record and the two tribes may have to be requested first.
void UIMailItem::OnClickReplay() {
  if (!LinksTo(MailObjType::Combat)) return;
  if (CombatInst* combat = CombatInfo::GetInst(m_mail_inst->ObjID)) return Replay(*combat);
  // Stops waiting for the reply to an earlier tap on this button.
  StopListening(BattleMessages::OnGetCombatInstData);
  Listen(BattleMessages::OnGetCombatInstData, [this](CombatInst& combat) {
    if (combat.ID != m_mail_inst->ObjID) return;
    StopListening(BattleMessages::OnGetCombatInstData);
    Replay(combat);
  });
  BattleMessages::SubmitCombatInstGet(m_mail_inst->ObjID);
}

// Shows the battle. Requests the records of the two tribes first, if they are missing.
void UIMailItem::Replay(CombatInst& combat) {
  m_fighters.FetchMissing({combat.TribeInstID, combat.TargetTribeInstID},
                          [held = RecordPtr<CombatInst>(&combat)] { BattleInfo::Instance().BeginCombatReplay(*held); });
}
