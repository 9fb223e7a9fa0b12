#include "missions/guide/UIWordTips.h"

#include "app/Common.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "battle/BattleManager.h"

COMPONENT(UIWordTips)

// Shows the text in a speech bubble. `pivot` is the corner of the bubble that has the tail.
void UIWordTips::Create(const std::string& words, Anchor pivot, bool show_mask) {
  constexpr float WidestText = 440, HeightAboveTarget = 30, HeightAboveTargetInBattle = 60;
  Object().Position.y += BattleManager::Instance ? HeightAboveTargetInBattle : HeightAboveTarget;
  if (show_mask) {
    Common::ShowMaskDialog(Object());
    Opened::Add(*this, [this] { Object().Destroy(); });  // a tap on the mask, or the Back key, closes the bubble
  }
  SetText(UILabelWords, words);
  if (!UILabelWords || !UISpriteBG) return;
  if (UILabelWords->NaturalSize().x > WidestText) UILabelWords->SetWidth(WidestText);
  FitBubble(pivot);
}

// Fits the bubble to its text. The picture has its tail at the lower left, so it is mirrored if the tail belongs to
// another corner (`pivot`).
void UIWordTips::FitBubble(Anchor pivot) {
  constexpr float TailHeight = 16;
  constexpr Vec2 Margins{56, 56};  // how much wider and higher the bubble is than its text
  const bool is_at_right = pivot == Anchor::TopRight || pivot == Anchor::BottomRight;
  const bool is_at_top = pivot == Anchor::TopRight || pivot == Anchor::TopLeft;
  UISpriteBG->SetSize(static_cast<float>(UILabelWords->Width()) + Margins.x,
                      static_cast<float>(UILabelWords->Height()) + Margins.y);
  UISpriteBG->SetPivot(pivot);
  UISpriteBG->Object().Position = {};
  if (is_at_right) {
    UISpriteBG->SetFlip(is_at_top ? SpriteFlip::Both : SpriteFlip::Horizontal);
  } else {
    UISpriteBG->SetFlip(is_at_top ? SpriteFlip::Vertical : SpriteFlip::None);
  }
  const Rect bubble = UISpriteBG->Bounds();
  UILabelWords->Object().Position = {bubble.x + bubble.width / 2,
                                     bubble.y + (bubble.height + (is_at_top ? -TailHeight : TailHeight)) / 2, 0};
}

SceneObject* Common::ShowWordsTips(SceneObject* target, const std::string& words, Anchor pivot, bool show_mask) {
  UIWordTips* tips = target ? UIManager::Replace<UIWordTips>({.Parent = target}, words, pivot, show_mask) : nullptr;
  return tips ? &tips->Object() : nullptr;
}

void Common::CloseWordsTips() { UIManager::Close<UIWordTips>(); }
