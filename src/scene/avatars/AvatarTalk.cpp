#include "scene/avatars/AvatarTalk.h"

#include <algorithm>

#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"

COMPONENT(AvatarTalk)

namespace {

// The width of a text, in Latin letters. A Chinese character counts as two.
int WidthInLetters(const std::string& words) {
  int count = 0;
  for (const char16_t each : ToUtf16(words)) count += each < 0x80 ? 1 : 2;
  return count;
}

// Returns a random remark for the speaker. Raiders have remarks of their own.
std::string RandomRemark(const Avatar& speaker) {
  constexpr int CommonRemarks = 3;
  const std::vector<std::string> lines_for_kind = DataBank().GetWordsList(speaker.ProtoID, /*building_id=*/0);
  Random& random = Random::Shared();
  if (!lines_for_kind.empty())
    return lines_for_kind[static_cast<std::size_t>(random.Next(0, static_cast<int>(lines_for_kind.size())))];
  const std::string key = speaker.Team == Raid::Team ? "RaiderTalk" : "Talk";
  return Texts::Get(key + std::to_string(random.Next(1, CommonRemarks + 1)));
}

}  // namespace

void AvatarTalk::Created() {
  constexpr int DepthsPerBubble = 10;  // difference between the depths of two bubbles
  m_org_pos = Object().Position;
  Object().Show(false);
  if (!Common::Instance) return;
  const int extra_depth = ++Common::Instance->TalkCount * DepthsPerBubble;
  for (Widget* each : Object().AllBelow<Widget>()) each->SetDepth(each->Depth() + extra_depth);
}

void AvatarTalk::Destroyed() {
  if (Common::Instance) --Common::Instance->TalkCount;
}

void AvatarTalk::Create(Avatar& owner) { Owner = owner; }

// Shows a random remark in the speech bubble. Does nothing outside the village.
void AvatarTalk::RandomTalk(bool stop_walk) {
  constexpr int Width = 300;
  if (HomeManager::Instance && Owner) Talk(stop_walk, RandomRemark(*Owner), Width, RandomTalkDipTime);
}

// Shows a text in the speech bubble, in place of any earlier text.
void AvatarTalk::Talk(bool stop_walk, const std::string& words, int width, float disp_time) {
  if (!Owner) return;
  const bool is_open = Object().IsShownSelf();
  if (!is_open) {
    Object().Show(true);
    if (TweenScaleBG) TweenScaleBG->Restart();
    if (TweenAlphaWords) TweenAlphaWords->Restart();
  }
  FitTo(words, width);
  FlipTalk();  // puts the bubble on the side that the avatar faces
  if (stop_walk) {
    m_holds_owner = true;  // CloseTalk then ends the TalkState
    Owner->CurActStateMachine.ChangeState(TalkState);
  }
  m_closing.Cancel();
  const bool closes_by_itself = disp_time < NoLimit;
  if (closes_by_itself) m_closing = After(disp_time, &AvatarTalk::CloseTalk);
}

// Makes the bubble as large as the text needs. A text that is wider than about `width` gets several lines. The bubble
// is never narrower than BGWidthMin.
void AvatarTalk::FitTo(const std::string& words, int width) {
  constexpr Vec2 BubbleMargins{60, 50};  // the bubble's picture is this much larger than the label with the text
  if (!UILabelTalk) return;
  const int font_size = ToInt(UILabelTalk->FontSize());
  // An estimate: a letter is about half as wide as the font is high.
  const int text_width = WidthInLetters(words) * font_size / 2;
  // `width` and BGWidthMin are limits for the whole bubble. To apply them, its margins are estimated as MarginTotal.
  const int bubble_width = std::max(std::min(MarginTotal + text_width, width), BGWidthMin);
  // The label gets room for one more Chinese character, in case the estimated width of the text is too small.
  const int label_width = font_size + bubble_width - MarginTotal;
  UILabelTalk->SetWidth(static_cast<float>(label_width));
  UILabelTalk->SetText(words);
  if (!UISpriteBG) return;
  UISpriteBG->SetSize(static_cast<float>(UILabelTalk->Width()) + BubbleMargins.x,
                      static_cast<float>(UILabelTalk->Height()) + BubbleMargins.y);
}

// Moves the bubble to the side that the avatar looks to. The background of the bubble is mirrored, the text is not.
void AvatarTalk::FlipTalk() {
  constexpr float AboveTail = 8;  // the text is this much higher than the middle of the bubble, because of its tail
  if (!Owner) return;
  const float side = Owner->CurFaceToLeft ? -1 : 1;
  const float body_width = Owner->BodyRect.x;  // BodyRect is the width and the height of the body
  const float distance = m_org_pos.x + body_width;
  Object().Position = {distance * side, m_org_pos.y + Owner->TopOfHead(), m_org_pos.z};
  if (!UISpriteBG) return;
  UISpriteBG->Object().Scale.x = side;
  if (!UILabelTalk) return;
  const Rect bubble = UISpriteBG->Bounds();
  const Vec2 middle{bubble.x + bubble.width / 2, bubble.y + bubble.height / 2};
  UILabelTalk->Object().Position = {middle.x * side, middle.y + AboveTail, 0};
}

void AvatarTalk::CloseTalk() {
  m_closing.Cancel();
  const bool held_owner = std::exchange(m_holds_owner, false);
  if (held_owner && Owner && Owner->CurActStateMachine.IsIn(TalkState)) Owner->CurActStateMachine.RevertToPrevState();
  Object().Show(false);
}
