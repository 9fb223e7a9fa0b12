#include "app/widgets/UINums.h"
#include "model/account/AccountInfo.h"
#include "model/social/MessageInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/ui/DisplayText.h"
#include "platform/ui/Ui.h"
#include "ui/social/messages/UIChatBoard.h"

// What tells the player that somebody has written.

// Shows each private message for a while.
class UIChatToast : public Component {
  void Start() override {
    SetShown(ToastGameObject, false);
    Listen(SocialMessages::OnGetPushMessageData, [this](const MessageInst& message) {
      if (message.MyType() == MessageType::Personal && IsActive()) ToastOut(message.FromName + ":" + message.Words);
    });
  }

  void ToastOut(const std::string& text) {
    constexpr float Margins = 35;
    if (!ToastText) return;
    const std::u16string units = ToUtf16(text);
    const auto most = static_cast<std::size_t>(MaxStringNum);
    ToastText->SetText(
        DisplayText(units.size() < most ? text : FromUtf16(units.substr(0, most - 2)) + "...", most + 1));
    if (ToastBgSprite) ToastBgSprite->SetWidth(static_cast<float>(ToastText->Width()) + Margins);
    SetShown(ToastGameObject, true);
    Play(true);
    m_stay = After(ToastLastTime, [this] { Play(false); });
  }

  void Play(bool out) {
    m_toast_out = out;
    if (!ToastGameObject) return;
    for (Tween* each : ToastGameObject->All<Tween>()) each->Play(out);
  }

  void OnTweenPosFin() { SetShown(ToastGameObject, m_toast_out); }

  Ref<SceneObject> ToastGameObject;  // with the tweens that bring it out
  Ref<Sprite> ToastBgSprite;
  Ref<Label> ToastText;
  float ToastLastTime = 5;
  int MaxStringNum = 20;

  bool m_toast_out = false;
  TimedCall m_stay;

  FIELDS(UIChatToast, ToastGameObject, ToastBgSprite, ToastText, ToastLastTime, MaxStringNum)
  OPERATIONS(UIChatToast, OnTweenPosFin)
};
COMPONENT(UIChatToast)

// Marks the button of a channel in which somebody has written, until it is open.
class UIBtnChatWorld : public Component {
  void Start() override {
    ShowMark();
    Listen(SocialMessages::OnGetPushMessageData, [this] { ShowMark(); });
    Listen(UIChatBoard::OnChannelOpened, &UIBtnChatWorld::ShowMark);
  }

  void ShowMark() {
    const UIChatBoard* board = GetAbove<UIChatBoard>();
    if (board && board->CurType() == MyType) AccountInfo::HasNewMessage[MyType] = 0;
    if (UINumsIcon) UINumsIcon->UpdateNums(AccountInfo::HasNewMessage[MyType] > 0);
  }

  Ref<UINums> UINumsIcon;
  MessageType MyType = MessageType::World;

  FIELDS(UIBtnChatWorld, UINumsIcon, MyType)
};
COMPONENT(UIBtnChatWorld)
