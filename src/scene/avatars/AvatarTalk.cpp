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

}  // namespace

void AvatarTalk::Created() {
  constexpr int DepthsPerBubble = 10;  // layers that a bubble needs; newer bubbles are usually in front of older ones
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

// Makes one of three common remarks; raiders have their own. GetWordsList has no lines for single kinds of avatars yet.
void AvatarTalk::RandomTalk(bool stop_walk) {
  constexpr int CommonRemarks = 3, Width = 300;
  if (!HomeManager::Instance || !Owner) return;
  const std::vector<std::string> lines = DataBank().GetWordsList(Owner->ProtoID, 0);
  Random& random = Random::Shared();
  const std::string remark = Owner->Team == Raid::Team ? "RaiderTalk" : "Talk";
  const std::string& words = lines.empty()
                                 ? Texts::Get(remark + std::to_string(random.Next(1, CommonRemarks + 1)))
                                 : lines[static_cast<std::size_t>(random.Next(0, static_cast<int>(lines.size())))];
  Talk(stop_walk, words, Width, RandomTalkDipTime);
}

// Shows a text in the bubble for disp_time seconds, even if the bubble is open already with another text. With
// stop_walk, the avatar stands still until the bubble closes.
void AvatarTalk::Talk(bool stop_walk, const std::string& words, int width, float disp_time) {
  if (!Owner) return;
  if (!Object().IsShownSelf()) {
    Object().Show(true);
    if (TweenScaleBG) TweenScaleBG->Restart();
    if (TweenAlphaWords) TweenAlphaWords->Restart();
  }
  FitTo(words, width);
  FlipTalk();
  m_stop_walk |= stop_walk;
  if (stop_walk) Owner->CurActStateMachine.ChangeState(TalkState);
  m_closing = disp_time < NoLimit ? After(disp_time, &AvatarTalk::CloseTalk) : TimedCall();
}

// Makes the bubble as large as the text needs, but not much wider than `width`, and never narrower than BGWidthMin.
void AvatarTalk::FitTo(const std::string& words, int width) {
  constexpr Vec2 Margins{60, 50};
  if (!UILabelTalk) return;
  const int font_size = ToInt(UILabelTalk->FontSize());
  const int box = std::max(std::min(MarginTotal + WidthInLetters(words) * font_size / 2, width), BGWidthMin);
  UILabelTalk->SetWidth(static_cast<float>(font_size + box - MarginTotal));
  UILabelTalk->SetText(words);
  if (!UISpriteBG) return;
  UISpriteBG->SetSize(static_cast<float>(UILabelTalk->Width()) + Margins.x,
                      static_cast<float>(UILabelTalk->Height()) + Margins.y);
}

// Moves the bubble to the side that the avatar looks to. Its background is mirrored, its text is not.
void AvatarTalk::FlipTalk() {
  constexpr float AboveTail = 8;
  if (!Owner) return;
  const float side = Owner->CurFaceToLeft ? -1 : 1;
  Object().Position = {(m_org_pos.x + Owner->BodyRect.x) * side, m_org_pos.y + Owner->TopOfHead(), m_org_pos.z};
  if (!UISpriteBG) return;
  UISpriteBG->Object().Scale.x = side;
  if (!UILabelTalk) return;
  const Rect bubble = UISpriteBG->Bounds();
  UILabelTalk->Object().Position = {(bubble.x + bubble.width / 2) * side, bubble.y + bubble.height / 2 + AboveTail, 0};
}

void AvatarTalk::CloseTalk() {
  m_closing.Cancel();
  if (std::exchange(m_stop_walk, false) && Owner && Owner->CurActStateMachine.IsIn(TalkState)) {
    Owner->CurActStateMachine.RevertToPrevState();
  }
  Object().Show(false);
}
