#pragma once

#include <string>
#include <vector>

#include "model/social/MessageInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

class UIChatItem;

// Shows the messages of one chat channel, and a text field. It is a page of UISNSBoard, or a panel of its own.
class UIChatBoard : public Component {
 public:
  static constexpr int OwnSender = -2;  // TribeInstID of the player's own messages, instead of the id of his tribe

  static inline Event<> OnChannelOpened;

  MessageType CurType() const { return m_cur_type; }
  void SetCurType(MessageType type);
  void OnBtnWorld();
  void OnBtnP2p();
  void OnBtnTeam() { SetCurType(MessageType::Group); }
  void OnBtnClose();

  // Opens the private channel, and makes this tribe the recipient of the player's next messages.
  void SetPersonalToSomeOne(int tribe_inst_id, const std::string& name);
  // Makes this tribe the recipient of the player's next private messages. If the chat does not show the private
  // channel, only shows a warning.
  void SetToSomeOne(int tribe_inst_id, const std::string& name);

 private:
  static constexpr int Nobody = -1;

  void Start() override;
  void OpenAsPanel();
  void ChooseChannel(MessageType type, int recipient);
  UIChatItem* AddOneItem(MessageInst& message);  // returns null if the message is for another channel
  void OnNewMessage(MessageInst& message);
  bool IsScrolledUp() const;
  void PutListInPlace();
  Vec3 PlaceOfList() const;
  void OnBtnSendMsg();

  Template<UIChatItem> PrefabChatItem;
  Ref<ScrollView> UIPanelRoot;
  Ref<SceneObject> ListRootGameObject, SendMsgDlgNormal, SendMsgDlgP2p;
  Ref<SceneObject> OwnFrame;  // shown around the chat if the chat is a panel of its own
  Ref<TextInput> PlayerInput, PlayerP2pInput;
  Ref<Button> BtnSend;
  Ref<Label> P2PNameLabel, EmptyListTip;
  Ref<TweenPosition> Tp;  // slides the chat onto the screen if it is not a page of the social panel
  std::vector<Ref<Button>> TopBtnIcon;
  std::vector<MessageType> TopBtnMsgType;  // the channel of each button in TopBtnIcon
  float TimeSpan = 2;                      // seconds for which BtnSend is disabled after a message

  MessageType m_cur_type = MessageType::World;
  int m_cur_to_tribe_inst_id = Nobody;
  RowList<UIChatItem> m_local_chat_items;
  // How many messages the list has shown since the channel was opened, including those that newer ones have replaced.
  std::size_t m_rows_added = 0;
  TribeFetch m_recipient;

  FIELDS(UIChatBoard, PrefabChatItem, UIPanelRoot, ListRootGameObject, PlayerInput, PlayerP2pInput, BtnSend,
         P2PNameLabel, TopBtnMsgType, TimeSpan)
  OPTIONAL_FIELDS(UIChatBoard, SendMsgDlgNormal, SendMsgDlgP2p, OwnFrame, Tp, TopBtnIcon, EmptyListTip)
  OPERATIONS(UIChatBoard, OnBtnWorld, OnBtnP2p, OnBtnTeam, OnBtnSendMsg, OnBtnClose)
};

// A message in the chat. A tap on the sender's name opens a menu with two buttons: answer in private, and visit the
// sender's village.
class UIChatItem : public Component {
 public:
  static inline Event<UIChatItem&> OnUIChatItemClick;

  void Create(MessageInst& message, UIChatBoard& board);

 private:
  void FitNames();
  void BtnOn();
  void BtnQuit();
  void OnClickName();
  void OnClickToName();
  void GoToP2PChat();
  void GoToVisitCurTribe();

  Ref<Label> WordsLabel, NameLabel, TimeLabel, LevelLabel, LabelToName;
  Ref<SceneObject> GaoToName;
  std::vector<Ref<TweenScale>> BtnTweenScale;  // the buttons of the menu that a tap on the sender's name opens

  RecordPtr<MessageInst> m_message;
  Ref<UIChatBoard> m_board;
  bool m_show_btn = true;  // the menu is open
  TribeVisit m_visit;

  FIELDS(UIChatItem, WordsLabel, NameLabel, TimeLabel, LevelLabel)
  OPTIONAL_FIELDS(UIChatItem, LabelToName, GaoToName, BtnTweenScale)
  OPERATIONS(UIChatItem, OnClickName, OnClickToName, GoToP2PChat, GoToVisitCurTribe, BtnQuit)
};
