#pragma once

#include <vector>

#include "app/scenes/SceneController.h"
#include "platform/ui/Ui.h"

// Runs the scene "play": shows the slides of the opening story, one after the other as the player taps, and then loads
// the home scene.
class StoryPlay : public SceneController {
 public:
  BGMusic::BGMType Music() const override { return BGMusic::BGMType::Story; }
  UIFogBoard* PutUpCurtain() override;

 private:
  using Slides = std::vector<Ref<FreePicture>>;

  void Created() override;
  void Start() override;
  void Destroyed() override;
  const Slides& ChooseSlides() const;
  void OnClickTexture();
  void ShowNext();
  void FadeOut(FreePicture& slide);
  void FadeIn(FreePicture& slide, float seconds);

  float TextureDelayTime = 0.5f;  // seconds in which a slide fades in; the first one takes longer
  Ref<Label> UILabelTips;         // asks the player to tap
  // Slides that replace the usual ones if CommonNetwork::CreateTribeState is 0. That variable has no other use. At
  // present, nothing sets it to 0, so these slides are never shown.
  Slides TextureList0;
  Slides TextureList, TextureListWoman;  // slides for a male and for a female chief

  Slides m_slides;               // the slides that ChooseSlides has chosen
  std::size_t m_next_slide = 0;  // index in m_slides
  bool m_is_over = false;        // the home scene is loading

  FIELDS(StoryPlay, TextureDelayTime, UILabelTips)
  OPTIONAL_FIELDS(StoryPlay, TextureList0, TextureList, TextureListWoman)
  OPERATIONS(StoryPlay, OnClickTexture)
};
