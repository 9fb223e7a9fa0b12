#pragma once

// Includes everything that the code of a screen usually needs.

#include "platform/base/Texts.h"
#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"
#include "platform/ui/layout/Grid.h"
#include "platform/ui/motion/Spring.h"
#include "platform/ui/motion/Tween.h"
#include "platform/ui/motion/Typewriter.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/widgets/Button.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/ProgressBar.h"
#include "platform/ui/widgets/ScrollView.h"
#include "platform/ui/widgets/SoundPlayer.h"
#include "platform/ui/widgets/Sprite.h"
#include "platform/ui/widgets/TextInput.h"

// Types of fields that several screens have. The template ClassFieldOf is compiled for them only once, in Ui.cpp.
#define UI_FIELD_TYPES                                                                                              \
  Ref<Button>, Ref<FreePicture>, Ref<Grid>, Ref<Label>, Ref<Panel>, Ref<ProgressBar>, Ref<ScrollView>, Ref<Slider>, \
      Ref<Sprite>, Ref<TextInput>, Ref<TweenAlpha>, Ref<TweenPosition>, Ref<TweenScale>, std::vector<Ref<Button>>,  \
      std::vector<Ref<Label>>, std::vector<Ref<SceneObject>>, std::vector<Ref<Sprite>>, SoundClip
FIELD_TYPES(extern, UI_FIELD_TYPES)

// These change the widget or object that the reference points to. They do nothing if the reference is empty.
//
//   SetText(UILabelCount, "{0}/{1}", have, need);
//   SetShown(UISpriteLock, is_locked);

template <class... Arguments>
void SetText(const Ref<Label>& label, const Arguments&... text) {
  if (label) label->SetText(text...);
}
inline void SetSprite(const Ref<Sprite>& sprite, std::string_view name) {
  if (sprite) sprite->SetSprite(name);
}
inline void SetValue(const Ref<ProgressBar>& bar, float value) {
  if (bar) bar->SetValue(value);
}
inline void SetEnabled(const Ref<Button>& button, bool enabled) {
  if (button) button->SetEnabled(enabled);
}
inline void SetShown(const Ref<SceneObject>& object, bool shown) {
  if (object) object->Show(shown);
}
inline void SetShown(const Ref<Component>& component, bool shown) {
  if (component) component->Object().Show(shown);
}
