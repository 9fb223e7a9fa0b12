#include "ui/social/messages/UIChatBoard.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/MaskedInput.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/base/Number.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/ChatOutbox.h"
#include "world/DragController.h"

COMPONENT(UIChatBoard)
COMPONENT(UIChatItem)

namespace {

constexpr float ChatRowHeight = 116;
constexpr int LongestWords = 50;

}  // namespace

// Opens the chat, or returns the open one. If there is a private message, the chat opens with the private channel.
UIChatBoard* UIManager::ShowUIChatBoard(bool has_private_message) {
  if (UIChatBoard* open = Find<UIChatBoard>()) return open;
  UIChatBoard* board = Replace<UIChatBoard>();
  if (board && has_private_message) board->OnBtnP2p();
  return board;
}

UIChatBoard* UIManager::ShowUIChatP2p(int tribe_id, const std::string& name) {
  UIChatBoard* board = Show<UIChatBoard>();
  if (board) board->SetPersonalToSomeOne(tribe_id, name);
  return board;
}

// Prepares the chat. If no other channel was chosen before, opens the world channel.
void UIChatBoard::Start() {
  Listen(SocialMessages::OnGetPushMessageData, &UIChatBoard::OnNewMessage);  // from other players
  Listen(ChatOutbox::OnAccepted, &UIChatBoard::OnNewMessage);                // from this player
  // While the player types, ShowAsSent masks forbidden words and characters, and cuts the text to LongestWords letters.
  for (const Ref<TextInput>& input : {PlayerInput, PlayerP2pInput}) {
    if (input) Listen(input->OnChange, [input] { ShowAsSent(*input, LongestWords); });
  }
  if (m_cur_type == MessageType::World) OnBtnWorld();

  const bool is_own_panel = !GetAbove<UISNSBoard>();  // not a page of the social panel
  SetShown(OwnFrame, is_own_panel);
  if (is_own_panel) OpenAsPanel();
}

void UIChatBoard::OpenAsPanel() {
  Opened::Add(*this, [this] { OnBtnClose(); });  // for the Back key
  Listen(UIManager::OnClearUIs, [this] { Object().Destroy(); });
  if (Tp) Tp->Restart();  // slides in
}

void UIChatBoard::OnBtnClose() {
  if (!Tp) return Object().Destroy();
  Tp->PlayReverse();
  ListenOnce(Tp->OnEnd, [this] { Object().Destroy(); });
}

// --- channels ---

void UIChatBoard::OnBtnWorld() { ChooseChannel(MessageType::World, AccountInfo::TribeInstID); }

void UIChatBoard::OnBtnP2p() { ChooseChannel(MessageType::Personal, Nobody); }

// Opens a channel and marks its tab. The private channel has a text field of its own, with the recipient's name.
void UIChatBoard::ChooseChannel(MessageType type, int recipient) {
  m_cur_to_tribe_inst_id = recipient;
  SetText(P2PNameLabel, "------");
  SetShown(SendMsgDlgNormal, type != MessageType::Personal);
  SetShown(SendMsgDlgP2p, type == MessageType::Personal);
  SelectTab(TopBtnIcon, std::ranges::find(TopBtnMsgType, type) - TopBtnMsgType.begin(), TabLook::Receding);
  SetCurType(type);
}

void UIChatBoard::SetPersonalToSomeOne(int tribe_inst_id, const std::string& name) {
  if (tribe_inst_id > 0) OnBtnP2p();
  SetToSomeOne(tribe_inst_id, name);
}

void UIChatBoard::SetToSomeOne(int tribe_inst_id, const std::string& name) {
  if (tribe_inst_id <= 0 || tribe_inst_id == AccountInfo::TribeInstID || m_cur_type != MessageType::Personal) {
    return Warn("CantSendMsgToSelf");
  }
  m_cur_to_tribe_inst_id = tribe_inst_id;
  SetText(P2PNameLabel, DisplayName(name));
  m_recipient.FetchMissing({tribe_inst_id}, {});  // ChatOutbox needs the tribe's record
}

// --- rows ---

// Shows the messages of a channel, and scrolls to the newest.
void UIChatBoard::SetCurType(MessageType type) {
  m_cur_type = type;
  m_local_chat_items.Clear();
  m_rows_added = 0;
  SetText(EmptyListTip, Texts::Get(type == MessageType::Personal ? "Social.NoWhispers" : "Social.NoWorldChat"));
  SetShown(EmptyListTip, true);  // until AddOneItem adds a message
  if (const TribeInst* own = AccountInfo::MyTribe()) {
    for (MessageInst* each : own->MessageInstList()) AddOneItem(*each);  // ignores those of other channels
  }
  if (UIPanelRoot) UIPanelRoot->Reset();
  PutListInPlace();
  OnChannelOpened();
}

// Adds a message below the others. A full list reuses the row of the oldest message.
UIChatItem* UIChatBoard::AddOneItem(MessageInst& message) {
  constexpr std::size_t MaxMsgCount = 100;
  if (message.MyType() != m_cur_type) return nullptr;
  // UIChatItem, the row that displays the message, recognizes the player's own messages by the value OwnSender.
  if (message.IsMine()) message.TribeInstID = OwnSender;
  const bool is_full = m_rows_added >= MaxMsgCount;
  const std::size_t oldest = m_rows_added % MaxMsgCount;  // only valid if the list is full
  UIChatItem* row =
      is_full ? m_local_chat_items[oldest].Get() : m_local_chat_items.Add(PrefabChatItem, ListRootGameObject);
  if (!row) return nullptr;
  row->Object().Position = {0, -ChatRowHeight * static_cast<float>(m_rows_added), 0};
  ++m_rows_added;
  row->Create(message, *this);
  SetShown(EmptyListTip, false);
  return row;
}

// Adds a new message and scrolls to it. If the player has scrolled up to read older messages, these stay in view,
// unless the player has written the new message.
void UIChatBoard::OnNewMessage(MessageInst& message) {
  constexpr float FadeTime = 0.3f, SpringStrength = 14;
  UIChatItem* row = AddOneItem(message);
  if (!row) return;  // for another channel
  TweenAlpha::Begin(row->Object(), FadeTime, 0, 1);
  const bool is_own = message.TribeInstID == OwnSender;
  if (IsScrolledUp() && !is_own) {
    // These two moves cancel out: the messages that the player is reading stay in place.
    PutListInPlace();
    UIPanelRoot->MoveBy({0, -ChatRowHeight});
  } else {
    Spring::Begin(*ListRootGameObject, PlaceOfList(), SpringStrength);
    if (UIPanelRoot) UIPanelRoot->Reset();
  }
}

bool UIChatBoard::IsScrolledUp() const {
  return UIPanelRoot && UIPanelRoot->Get<Panel>()->ClipOffset.y > ChatRowHeight / 2;
}

// Moves the list to the newest message without an animation.
void UIChatBoard::PutListInPlace() {
  if (!ListRootGameObject) return;
  ListRootGameObject->Position = PlaceOfList();
  if (Spring* motion = ListRootGameObject->Get<Spring>()) motion->Stop();
}

// Returns the position to which the list must move to show its newest message.
Vec3 UIChatBoard::PlaceOfList() const {
  constexpr std::size_t RowsInView = 5;
  return {0, ChatRowHeight * static_cast<float>(std::max(m_rows_added, RowsInView) - RowsInView), 0};
}

// --- writing ---

// Sends the message, or says what is missing. After a message, the button is disabled for some seconds.
void UIChatBoard::OnBtnSendMsg() {
  const Ref<TextInput>& input = m_cur_type == MessageType::Personal ? PlayerP2pInput : PlayerInput;
  const bool is_too_early = BtnSend && !BtnSend->IsEnabled();
  if (is_too_early) return;  // the Enter key calls this function even if the button is disabled
  const bool has_recipient = m_cur_to_tribe_inst_id >= 0;  // in the world channel, it is the player's own tribe
  if (!has_recipient) return Warn("MustHaveRecipient");
  if (!input || input->Value().empty()) return Warn("MustHaveWord");
  const bool is_connected = CanSend(Guard::Game);
  if (!is_connected) return;
  const bool will_be_shown = ChatOutbox::Send(m_cur_type, m_cur_to_tribe_inst_id, input->Value());
  if (!will_be_shown) return;  // leaves the text in the field
  input->SetValue("");
  SetEnabled(BtnSend, false);
  const float cool_down = TimeSpan;
  After(cool_down, [this] { SetEnabled(BtnSend, true); });
}

// --- a row ---

// Shows a message with its sender and time and, in the private channel, its recipient. The player's own name is yellow.
void UIChatItem::Create(MessageInst& message, UIChatBoard& board) {
  constexpr Color Yellow{1, 0.92f, 0.016f};
  const bool is_own = message.TribeInstID == UIChatBoard::OwnSender;
  const bool is_private = message.MyType() == MessageType::Personal;
  m_message = &message;
  m_board = board;
  BtnQuit();  // hides the menu until the player taps the sender's name

  SetText(WordsLabel, DisplayText(message.Words, LongestWords));
  SetText(NameLabel, DisplayName(message.FromName));
  SetColor(NameLabel, is_own ? Yellow : Palette::White);
  const DateTime time = message.CreateTime();
  SetText(TimeLabel, FormatText(Texts::Get("ShortTimeString"), time.Hour(), time.Minute()));
  SetText(LevelLabel, message.Grade);

  const int recipient = message.ToTribeInstID;
  const bool is_to_player = recipient == UIChatBoard::OwnSender || recipient == AccountInfo::TribeInstID;
  SetShown(GaoToName, is_private);  // the arrow and the recipient's name
  SetText(LabelToName, DisplayName(message.ToName));
  SetColor(LabelToName, is_to_player ? Yellow : Palette::White);
  if (is_private) FitNames();
}

// Private messages show the names of both players in one line, with an arrow between them. Shortens the player's own
// name until both names fit into the line.
void UIChatItem::FitNames() {
  constexpr int Gaps = 30;                   // UI units: the space around the arrow and before the time, added up
  constexpr std::size_t LongestOwnName = 8;  // letters
  if (!NameLabel || !LabelToName || !GaoToName || !TimeLabel) return;
  const bool is_own = m_message->TribeInstID == UIChatBoard::OwnSender;
  const Ref<Label>& own_label = is_own ? NameLabel : LabelToName;
  const std::string& own_name = is_own ? m_message->FromName : m_message->ToName;
  const float start = NameLabel->Object().Position.x;
  const int room = ToInt(TimeLabel->Object().Position.x - start) - TimeLabel->Width() - Gaps;
  const auto fits = [this, room] { return NameLabel->Width() + LabelToName->Width() <= room; };
  for (std::size_t letters = LongestOwnName; letters > 0 && !fits(); --letters) {
    SetText(own_label, DisplayText(own_name, letters));
  }
  SceneObject& arrow_and_recipient = *GaoToName;
  arrow_and_recipient.Position.x = start + static_cast<float>(NameLabel->Width());
}

// Opens the menu with which the player can answer or visit the sender of this message.
void UIChatItem::BtnOn() {
  m_show_btn = true;
  for (const Ref<TweenScale>& button : BtnTweenScale) {
    SetShown(button, true);
    button->Restart();
  }
  Listen(OnUIChatItemClick, [this] { BtnQuit(); });  // raised when another message opens its menu
  Listen(DragController::OnDragControlClick, [this] { BtnQuit(); });
  Listen(DragController::OnDragControlDrag, [this] { BtnQuit(); });
  ScrollView* list = GetAbove<ScrollView>();
  if (list) Listen(list->OnDragStarted, [this] { BtnQuit(); });
}

// Closes the menu.
void UIChatItem::BtnQuit() {
  if (!m_show_btn) return;
  m_show_btn = false;
  for (const Ref<TweenScale>& each : BtnTweenScale) SetShown(each, false);
  StopListening();
}

// Called when the player taps the sender's name. Opens the menu, or closes it if it is already open. The player's own
// messages have no menu.
void UIChatItem::OnClickName() {
  if (m_show_btn) return BtnQuit();
  const bool is_own = m_message->TribeInstID < 0;
  if (is_own) return GoToP2PChat();  // only warns the player that he cannot write to himself
  if (m_message->TribeInstID > 0) OnUIChatItemClick(*this);
  BtnOn();
}

// Called when the player taps the recipient's name. Addresses his next private message to this recipient, unless that
// is the player himself.
void UIChatItem::OnClickToName() {
  BtnQuit();
  m_board->SetToSomeOne(m_message->ToTribeInstID, m_message->ToName);
}

// Addresses the player's next private message to the sender of this message, unless that is the player himself.
void UIChatItem::GoToP2PChat() {
  BtnQuit();
  if (m_message->MyType() == MessageType::World) {
    m_board->SetPersonalToSomeOne(m_message->TribeInstID, m_message->FromName);
  } else {
    m_board->SetToSomeOne(m_message->TribeInstID, m_message->FromName);
  }
}

void UIChatItem::GoToVisitCurTribe() {
  BtnQuit();
  if (m_message->TribeInstID > 0) m_visit.Begin(m_message->TribeInstID);
}
