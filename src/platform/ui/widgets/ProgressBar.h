#pragma once

#include "platform/scene/BoundEvent.h"
#include "platform/ui/widgets/Sprite.h"

// Shows a value from 0 to 1 by a sprite that grows: a filled one by how much of it is seen, any other by its width.
class ProgressBar : public Component {
 public:
  float Value() const { return m_value; }
  // Kept within 0 and 1; not a number is 0.
  void SetValue(float value);
  BoundEvent<float> OnChange;

  // The growing sprite: the object called Fill below the bar, unless the template names another.
  Sprite* FillSprite() const { return m_fill.Get(); }

 protected:
  void Created() override { UpdateLook(); }
  virtual void UpdateLook();
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

 private:
  float m_value = 0;
  Ref<Sprite> m_fill;
  float m_full_width = -1;  // of the sprite at 1

  FIELDS(ProgressBar, m_value, OnChange)
  OPTIONAL_FIELDS(ProgressBar, m_fill)
};

// A bar whose value follows the finger.
class Slider : public ProgressBar {
 public:
  BoundEvent<bool> OnPress;
  BoundEvent<> OnDragFinished;

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void FollowFinger();
  void UpdateLook() override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  Rect Track() const;

  bool m_vertical = false;   // 1 is at the top
  Ref<SceneObject> m_thumb;  // stands at the value
  bool m_is_dragged = false;

  FIELDS(Slider, m_vertical, OnPress, OnDragFinished)
  OPTIONAL_FIELDS(Slider, m_thumb)
};
