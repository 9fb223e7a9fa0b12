#pragma once

#include <string>

#include "platform/ui/Ui.h"

class Avatar;

// The speech bubble of an avatar: above its head, on the side that it faces.
class AvatarTalk : public Component {
 public:
  static constexpr float UntilClosed = 300;  // seconds

  void Create(Avatar& owner);
  // In a box of at most that width. With stop_walk the avatar stands and talks meanwhile.
  void Talk(bool stop_walk, const std::string& words, int width, float disp_time);
  void RandomTalk(bool stop_walk);  // at home
  void FlipTalk();
  void CloseTalk();

 private:
  void Created() override;
  void Destroyed() override;
  void FitTo(const std::string& words, int width);

  Ref<Avatar> Owner;
  Ref<Label> UILabelTalk;
  Ref<Sprite> UISpriteBG;  // its lower left corner, with the tail, stands at the origin
  Ref<TweenScale> TweenScaleBG;
  Ref<TweenAlpha> TweenAlphaWords;
  int BGWidthMin = 100, MarginTotal = 50;
  float RandomTalkDipTime = 3;

  Vec3 m_org_pos;
  bool m_stop_walk = false;
  TimedCall m_closing;

  FIELDS(AvatarTalk, UILabelTalk, UISpriteBG, TweenScaleBG, TweenAlphaWords, BGWidthMin, MarginTotal, RandomTalkDipTime)
};
