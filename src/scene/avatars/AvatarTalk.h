#pragma once

#include <string>

#include "platform/ui/Ui.h"

class Avatar;

// The speech bubble of an avatar, above its head and on the side that the avatar looks to.
class AvatarTalk : public Component {
 public:
  static constexpr float NoLimit = 300;  // seconds; with a disp_time of at least this, the bubble stays until CloseTalk

  void Create(Avatar& owner);
  // Shows a text for disp_time seconds, in a bubble that is at most about `width` wide. With stop_walk, the avatar
  // stands still until the bubble closes.
  void Talk(bool stop_walk, const std::string& words, int width, float disp_time);
  void RandomTalk(bool stop_walk = false);  // says a random remark; does nothing outside the village
  void FlipTalk();                          // call it when the avatar has turned around
  void CloseTalk();

 private:
  void Created() override;
  void Destroyed() override;
  void FitTo(const std::string& words, int width);

  Ref<Avatar> Owner;
  Ref<Label> UILabelTalk;
  Ref<Sprite> UISpriteBG;  // the bubble; its lower left corner, near the tail, is at the origin
  Ref<TweenScale> TweenScaleBG;
  Ref<TweenAlpha> TweenAlphaWords;
  int BGWidthMin = 100, MarginTotal = 50;
  float RandomTalkDipTime = 3;

  Vec3 m_org_pos;
  bool m_holds_owner = false;  // whether the avatar stands still until the bubble closes
  TimedCall m_closing;

  FIELDS(AvatarTalk, UILabelTalk, UISpriteBG, TweenScaleBG, TweenAlphaWords, BGWidthMin, MarginTotal, RandomTalkDipTime)
};
