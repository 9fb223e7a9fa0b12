#pragma once

#include <string>
#include <vector>

#include "model/social/MessageInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

class UIChatItem;

// One channel of the chat, the newest row at the bottom, and the bar to write in. A page of the hub, or on its own.
class UIChatBoard : public Component {
 public:
  static constexpr int OwnSender = -2;  // in the player's messages, in place of his tribe

  static inline Event<> OnChannelOpened;

  MessageType CurType() const { return m_cur_type; }
  void SetCurType(MessageType type);
  void OnBtnWorld();
  void OnBtnP2p();
  void OnBtnTeam() { SetCurType(MessageType::Group); }
  void OnBtnClose();

  void SetPersonalToSomeOne(int tribe_inst_id, const std::string& name);
  void SetToSomeOne(int tribe_inst_id, const std::string& name);  // only while the private channel is shown

 private:
  static constexpr int Nobody = -1;

  void Start() override;
  void ChooseChannel(MessageType type, int recipient);
  UIChatItem* AddOneItem(MessageInst& message);  // null for one of another channel
  void OnNewMessage(MessageInst& message);
  bool ReadsOlderRows() const;
  void RaiseListAtOnce();
  Vec3 PlaceOfList() const;
  void OnBtnSendMsg();

  Template<UIChatItem> PrefabChatItem;
  Ref<ScrollView> UIPanelRoot;
  Ref<SceneObject> ListRootGameObject, SendMsgDlgNormal, SendMsgDlgP2p;
  Ref<SceneObject> OwnFrame;  // outside the hub
  Ref<TextInput> PlayerInput, PlayerP2pInput;
  Ref<Button> BtnSend;
  Ref<Label> P2PNameLabel, EmptyListTip;
  Ref<TweenPosition> Tp;
  std::vector<Ref<Button>> TopBtnIcon;
  std::vector<MessageType> TopBtnMsgType;  // of each of them
  float TimeSpan = 2;                      // seconds from one message to the next

  MessageType m_cur_type = MessageType::World;
  int m_cur_to_tribe_inst_id = Nobody;
  RowList<UIChatItem> m_local_chat_items;
  std::size_t m_rows_added = 0;  // with those that have gone: a row keeps its place, and the list moves
  TribeFetch m_recipient;

  FIELDS(UIChatBoard, PrefabChatItem, UIPanelRoot, ListRootGameObject, PlayerInput, PlayerP2pInput, BtnSend,
         P2PNameLabel, TopBtnMsgType, TimeSpan)
  OPTIONAL_FIELDS(UIChatBoard, SendMsgDlgNormal, SendMsgDlgP2p, OwnFrame, Tp, TopBtnIcon, EmptyListTip)
  OPERATIONS(UIChatBoard, OnBtnWorld, OnBtnP2p, OnBtnTeam, OnBtnSendMsg, OnBtnClose)
};

// A message. A tap on the sender's name offers to answer in private, or to visit him.
class UIChatItem : public Component {
 public:
  static inline Event<UIChatItem&> OnUIChatItemClick;

  void Create(MessageInst& message, UIChatBoard& board);

 private:
  void PlaceNames();
  void BtnOn();
  void BtnQuit();
  void OnClickName();
  void OnClickToName();
  void GoToP2PChat();
  void GoToVisitCurTribe();

  Ref<Label> WordsLabel, NameLabel, TimeLabel, LevelLabel, LabelToName;
  Ref<SceneObject> GaoToName;
  std::vector<Ref<TweenScale>> BtnTweenScale;  // on the buttons of the offer

  RecordPtr<MessageInst> m_message;
  Ref<UIChatBoard> m_board;
  bool m_show_btn = true;
  TribeVisit m_visit;

  FIELDS(UIChatItem, WordsLabel, NameLabel, TimeLabel, LevelLabel)
  OPTIONAL_FIELDS(UIChatItem, LabelToName, GaoToName, BtnTweenScale)
  OPERATIONS(UIChatItem, OnClickName, OnClickToName, GoToP2PChat, GoToVisitCurTribe, BtnQuit)
};
