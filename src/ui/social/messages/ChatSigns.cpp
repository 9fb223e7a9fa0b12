#include "app/widgets/UINums.h"
#include "model/account/AccountInfo.h"
#include "model/social/MessageInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/ui/DisplayText.h"
#include "platform/ui/Ui.h"
#include "ui/social/messages/UIChatBoard.h"

// Widgets that tell the player about new chat messages.

// Shows each private message for some seconds.
class UIChatToast : public Component {
  void Start() override {
    SetShown(ToastGameObject, false);
    Listen(SocialMessages::OnGetPushMessageData, [this](const MessageInst& message) {
      if (message.MyType() == MessageType::Personal && IsActive()) ToastOut(message.FromName + ":" + message.Words);
    });
  }

  // Shows the text in the toast, shortened if it has MaxStringNum or more characters.
  void ToastOut(const std::string& text) {
    constexpr float Margins = 35;
    if (!ToastText) return;
    const std::u16string units = ToUtf16(text);
    const auto most = static_cast<std::size_t>(MaxStringNum);
    ToastText->SetText(
        DisplayText(units.size() < most ? text : FromUtf16(units.substr(0, most - 2)) + "...", most + 1));
    if (ToastBgSprite) ToastBgSprite->SetWidth(static_cast<float>(ToastText->Width()) + Margins);
    SetShown(ToastGameObject, true);
    SetOnScreen(true);
    m_removal = After(ToastLastTime, [this] { SetOnScreen(false); });
  }

  // Moves the toast onto the screen, or off it.
  void SetOnScreen(bool on_screen) {
    m_is_on_screen = on_screen;
    if (!ToastGameObject) return;
    for (Tween* each : ToastGameObject->All<Tween>()) each->Play(on_screen);
  }

  void OnTweenPosFin() { SetShown(ToastGameObject, m_is_on_screen); }  // ChatToast.xml calls it at the end of a motion

  Ref<SceneObject> ToastGameObject;  // contains the text, and the motions that bring it onto the screen
  Ref<Sprite> ToastBgSprite;
  Ref<Label> ToastText;
  float ToastLastTime = 5;
  int MaxStringNum = 20;

  bool m_is_on_screen = false;
  TimedCall m_removal;

  FIELDS(UIChatToast, ToastGameObject, ToastBgSprite, ToastText, ToastLastTime, MaxStringNum)
  OPERATIONS(UIChatToast, OnTweenPosFin)
};
COMPONENT(UIChatToast)

// Shows a badge on the tab of a chat channel while the channel has unread messages.
class UIBtnChatWorld : public Component {
  void Start() override {
    UpdateBadge();
    Listen(SocialMessages::OnGetPushMessageData, [this] { UpdateBadge(); });
    Listen(UIChatBoard::OnChannelOpened, &UIBtnChatWorld::UpdateBadge);
  }

  // Shows the badge if the channel has unseen messages. If the channel is open, its messages count as seen.
  void UpdateBadge() {
    const UIChatBoard* board = GetAbove<UIChatBoard>();
    if (board && board->CurType() == MyType) AccountInfo::HasNewMessage[MyType] = 0;
    if (UINumsIcon) UINumsIcon->UpdateNums(AccountInfo::HasNewMessage[MyType] > 0);
  }

  Ref<UINums> UINumsIcon;
  MessageType MyType = MessageType::World;

  FIELDS(UIBtnChatWorld, UINumsIcon, MyType)
};
COMPONENT(UIBtnChatWorld)
