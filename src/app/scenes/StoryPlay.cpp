/*
 * Steps through one list of slides, chosen when the scene is created. Start shows the first slide.
 * Each accepted tap calls ShowNext, which fades the old slide out and the next one in, and the end
 * of a fade-in shows the tip that lets the next tap count. When no slide is left, SceneChange
 * closes the fog from PutUpCurtain and loads the home scene.
 */
#include "app/scenes/StoryPlay.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneChange.h"
#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"

COMPONENT(StoryPlay)

void StoryPlay::Created() {
  SceneController::Created();
  Common::Instance->IsStoryPlay = true;
  for (const Slides* slides : {&TextureList0, &TextureList, &TextureListWoman}) {
    for (const Ref<FreePicture>& each : *slides) SetShown(each, false);
  }
  m_slides = ChooseSlides();
}

const StoryPlay::Slides& StoryPlay::ChooseSlides() const {
  if (CommonNetwork::Instance->CreateTribeState == 0) return TextureList0;
  const AvatarInst* chief = AccountInfo::MyChief();
  // A missing chief, or one without data, gets the slides in TextureList.
  return chief && chief->MyData() && chief->MyData()->MySex() == SexType::Female ? TextureListWoman : TextureList;
}

void StoryPlay::Start() {
  ShowNext();
  BGMusic::Instance->PlayBGM();
}

void StoryPlay::Destroyed() {
  if (Common::Instance) Common::Instance->IsStoryPlay = false;
  if (CommonNetwork::Instance && CommonNetwork::Instance->CreateTribeState == 0) {
    CommonNetwork::Instance->CreateTribeState = -1;
  }
}

UIFogBoard* StoryPlay::PutUpCurtain() { return Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Open); }

// Ignores taps until the slide is fully visible and a text asks the player to tap, so that fast tapping skips no slide.
void StoryPlay::OnClickTexture() {
  if (!UILabelTips || UILabelTips->Object().IsShown()) ShowNext();
}

// Fades from one slide to the next. After the last slide, loads the home scene.
void StoryPlay::ShowNext() {
  constexpr float ExtraSecondsForFirst = 1;
  // Loading waits for the curtain, so a tap may still arrive if there is no tip label to block it.
  if (m_is_over) return;
  SetShown(UILabelTips, false);  // until the next slide is fully visible
  // With 3 slides, Start and two taps show them all, and the third tap gets here. An empty list
  // gets here from Start.
  if (m_next_slide == m_slides.size()) {
    m_is_over = true;
    return SceneChange::LoadScene(Common::Instance->SceneHome);
  }
  const bool is_first = m_next_slide == 0;
  if (!is_first) FadeOut(*m_slides[m_next_slide - 1]);
  FadeIn(*m_slides[m_next_slide], TextureDelayTime + (is_first ? ExtraSecondsForFirst : 0));
  ++m_next_slide;
}

void StoryPlay::FadeOut(FreePicture& slide) {
  for (Label* each : slide.Object().AllBelow<Label>()) each->Object().Show(false);
  TweenAlpha& fading = slide.Object().GetOrAdd<TweenAlpha>();
  // A handler left from the fade-in would show the tip when the reversed fade ends, perhaps before
  // the next slide is fully visible.
  fading.OnEnd.Clear();
  fading.PlayReverse();
}

void StoryPlay::FadeIn(FreePicture& slide, float seconds) {
  slide.Object().Show(true);
  ListenOnce(TweenAlpha::Begin(slide.Object(), seconds, 0, 1).OnEnd, [this] {
    SetShown(UILabelTips, true);
    if (TweenAlpha* appearing = UILabelTips ? UILabelTips->Get<TweenAlpha>() : nullptr) appearing->Restart();
  });
}
