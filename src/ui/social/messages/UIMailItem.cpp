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

void UIMailItem::Create(UIMailBox& owner, MailInst& inst) {
  constexpr std::size_t LongestTitle = 30, LongestLetter = 1000;
  m_owner_box = owner;
  m_mail_inst = &inst;
  SetText(UILabelTitle, Shown(inst.Title, LongestTitle));
  SetText(UILabelFrom, DisplayName(inst.FromName));
  SetText(UILabelTime, Common::GetTimeStringFromNow(inst.CreateTime()));
  ShowAttachments();
  SetShown(UIBtnGo, LinksTo(MailObjType::Island));
  SetShown(UIBtnReplay, LinksTo(MailObjType::Combat));

  const auto mark = [this] { SetShown(UnreadMark, m_mail_inst->MyState() == MailState::None); };
  mark();
  Listen(MailInst::OnMailInstChangeState, mark);
  if (!IsPanel()) return;
  UILabelContent->SetText(Shown(inst.Content, LongestLetter));
  // What is read is paid, too, so a gift waits for its button. On a visit the server cannot be told.
  const bool is_news = inst.MyState() == MailState::None && inst.RewardList().empty();
  if (is_news && Common::CheckCurrentMyTribe()) SocialMessages::SubmitReadMail(inst.ID, false);
  inst.ChangeState(MailState::Readed);
}

// The server's own mails keep their colours and lines.
std::string UIMailItem::Shown(const std::string& text, std::size_t most_units) const {
  return m_mail_inst->MyType() == MailType::Sys ? text : DisplayText(text, most_units);
}

void UIMailItem::ShowAttachments() {
  const ProductStacks& stacks = m_mail_inst->RewardList();
  m_item_list.Rebuild(PrefabPriceItem, ItemRoot, stacks,
                      [](UIPriceItem& chip, const ProductStack& stack) { chip.Create(stack); });
  if (const ProductData* first = stacks.empty() ? nullptr : stacks.front().MyData()) {
    UIPriceItem::ShowIcon(UISpriteIcon, *first);
  } else {
    SetSprite(UISpriteIcon, "TaskUpgrade");
  }
  SetText(UILabelBtnText, Texts::Get(stacks.empty() ? "Close" : "Receive"));
  SetShown(UIBtnReward, !stacks.empty());
  SetShown(UIBtnDelete, stacks.empty());
}

bool UIMailItem::LinksTo(MailObjType type) const { return m_mail_inst->ObjType() == type && m_mail_inst->ObjID > 0; }

// The attachments come with the reply.
bool UIMailItem::Consume() {
  if (!CanSend()) return false;
  SocialMessages::SubmitReadMail(m_mail_inst->ID, true).OnConfirmed([rewards = m_mail_inst->RewardList()] {
    UIManager::ShowPopGetReward(rewards);
  });
  if (m_owner_box) m_owner_box->RemoveMail(*m_mail_inst);
  MailInfo::RemoveInst(*m_mail_inst, true);
  CloseUI();
  return true;
}

// --- links ---

void UIMailItem::OnClickGo() {
  if (!Consume()) return;
  UISNSBoard::CloseIfOpen();
  if (LinksTo(MailObjType::Island)) UITaskBoard::LeadToIsland(m_mail_inst->ObjID);
}

void UIMailItem::OnClickReplay() {
  if (!LinksTo(MailObjType::Combat)) return;
  if (CombatInst* combat = CombatInfo::GetInst(m_mail_inst->ObjID)) return Replay(*combat);
  StopListening(BattleMessages::OnGetCombatInstData);
  Listen(BattleMessages::OnGetCombatInstData, [this](CombatInst& combat) {
    if (combat.ID != m_mail_inst->ObjID) return;
    StopListening(BattleMessages::OnGetCombatInstData);
    Replay(combat);
  });
  BattleMessages::SubmitCombatInstGet(m_mail_inst->ObjID);
}

void UIMailItem::Replay(CombatInst& combat) {
  m_fighters.FetchMissing({combat.TribeInstID, combat.TargetTribeInstID},
                          [held = RecordPtr<CombatInst>(&combat)] { BattleInfo::Instance().BeginCombatReplay(*held); });
}
