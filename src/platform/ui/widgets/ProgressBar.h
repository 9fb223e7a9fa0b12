#pragma once

#include "platform/scene/BoundEvent.h"
#include "platform/ui/widgets/Sprite.h"

// Shows a value from 0 to 1 by a sprite that grows. A sprite of the type Filled shows more of its picture, any other
// becomes wider.
class ProgressBar : public Component {
 public:
  float Value() const { return m_value; }
  // The value is clamped to the range from 0 to 1. NaN becomes 0.
  void SetValue(float value);
  BoundEvent<float> OnChange;

  // The sprite that grows: the one called Fill inside the bar, unless the template names another.
  Sprite* FillSprite() const { return m_fill.Get(); }

 protected:
  void Created() override { UpdateLook(); }
  virtual void UpdateLook();
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

 private:
  float m_value = 0;
  Ref<Sprite> m_fill;
  float m_full_width = -1;  // the width of the sprite for a value of 1; below 0 until it is known

  FIELDS(ProgressBar, m_value, OnChange)
  OPTIONAL_FIELDS(ProgressBar, m_fill)
};

// A bar whose value the player sets with a finger.
class Slider : public ProgressBar {
 public:
  BoundEvent<bool> OnPress;     // true: a finger touched the slider; false: the press has ended
  BoundEvent<> OnDragFinished;  // raised when a press with a drag has ended

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void FollowFinger();
  void UpdateLook() override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  Rect Track() const;

  bool m_vertical = false;   // if true, the value is 1 at the top
  Ref<SceneObject> m_thumb;  // moves to the place of the value
  bool m_is_dragged = false;

  FIELDS(Slider, m_vertical, OnPress, OnDragFinished)
  OPTIONAL_FIELDS(Slider, m_thumb)
};
