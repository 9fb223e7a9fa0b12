#include "ui/social/messages/UIBoadcast.h"

#include <algorithm>

#include "app/panels/UIManager.h"
#include "model/social/MessageInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "ui/home/hud/UITribeInfo.h"

COMPONENT(UIBoadcastItem)
COMPONENT(UIBoadcast)

namespace {

constexpr float GapOfLines = 200;

}  // namespace

// Lets the words move from start_x to the left, until they have left the bar. Returns the motion.
Tween& UIBoadcastItem::Create(const std::string& words, float start_x, float bar_width) {
  constexpr float Speed = 70;  // UI units per second
  UILabelWords->SetText(words);
  const float end_x = -bar_width - static_cast<float>(UILabelWords->Width());
  Tween& motion = TweenPosition::Begin(Object(), (start_x - end_x) / Speed, {start_x, 0, 0}, {end_x, 0, 0});
  motion.Curve = TweenCurve::Linear;
  return motion;
}

float UIBoadcastItem::RightEnd() const { return Object().Position.x + static_cast<float>(UILabelWords->Width()); }

UIBoadcast* UIBoadcast::CreateBoardcast() { return UIManager::Show<UIBoadcast>(); }

// Queues the announcements of the server. Every two seconds, the next one enters the bar if there is room.
void UIBoadcast::Start() {
  constexpr float SecondsBetweenLines = 2;
  UISpriteBG->Object().Scale = {1, 0, 1};  // closed until the first announcement
  Listen(SocialMessages::OnGetPushMessageData, [this](const MessageInst& message) {
    if (message.MyType() == MessageType::Marquee) m_message_queue.push_back(message.Words);
  });
  Every(SecondsBetweenLines, &UIBoadcast::ShowNextMessage);
  // The bar is hidden while the main display (UITribeInfo) is hidden. Meanwhile, the announcements in it stand still.
  Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) { Object().Show(opened); });
}

// Lets the next announcement enter the bar, behind the last one. At most three move through the bar at a time. The
// first one opens the bar.
void UIBoadcast::ShowNextMessage() {
  constexpr std::size_t MostLines = 3;
  if (m_message_queue.empty() || m_item_list.size() >= MostLines) return;
  const std::string words = std::move(m_message_queue.front());
  m_message_queue.pop_front();

  const bool is_bar_empty = m_item_list.empty();
  const float behind_last = is_bar_empty ? 0 : m_item_list[m_item_list.size() - 1]->RightEnd() + GapOfLines;
  const float start_x = std::max(behind_last, 0.0f);  // 0 is the right edge of the bar
  UIBoadcastItem* line = m_item_list.Add(PrefabWords, ItemRoot);
  if (!line) return;
  if (is_bar_empty && TweenScaleBG) TweenScaleBG->Restart();
  Tween& motion = line->Create(words, start_x, static_cast<float>(UISpriteBG->Width()));
  ListenOnce(motion.OnEnd, [this, line] { OnWordsTweenFinish(*line); });
}

// Called when an announcement has left the bar. Closes the bar if it was the last one.
void UIBoadcast::OnWordsTweenFinish(UIBoadcastItem& line) {
  m_item_list.Remove(line);
  if (m_item_list.empty() && TweenScaleBG) TweenScaleBG->PlayReverse();
}
