#pragma once

#include <vector>

#include "platform/base/Enum.h"
#include "platform/scene/BoundEvent.h"
#include "platform/scene/Component.h"

ENUM(TweenCurve, Linear, EaseIn, EaseOut, EaseInOut, Overshoot, Shake)  // a shake ends where it began
ENUM(TweenStyle, Once, Loop, PingPong)

// Changes one value of its object from From to To. A tween that is on plays by itself when its object is first shown;
// while it plays it is on, at the end it switches itself off. Game time.
class Tween : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  float Duration = 0.3f;
  float Delay = 0;  // before it leaves its start
  TweenCurve Curve = TweenCurve::EaseInOut;
  TweenStyle Style;
  int Group = 0;  // for those who play several together

  // When the last value is set, at either end; also when there was no way to go. Not before the next frame.
  BoundEvent<> OnEnd;

  // From where it stands.
  void PlayForward() { Play(true); }
  void PlayReverse() { Play(false); }
  void Play(bool forward);
  // Puts the start value, at once.
  void Reset();
  void Restart();
  void Stop() { SetOn(false); }
  bool IsPlaying() const { return IsOn(); }

  // The tween whose end is being handled.
  static Tween* Current();

 protected:
  // The part of the way, from 0 to 1 and for some curves beyond.
  virtual void Apply(float part) = 0;

 private:
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }

  float m_part = 0;  // of the time
  float m_waited = 0;
  bool m_forward = true;

  FIELDS(Tween, Duration, Delay, Curve, Style, Group, OnEnd)
};

template <class Kind, class Value>
class TweenOf : public Tween {
 public:
  Value From{}, To{};

  // Plays from the object's present value, or from another one, with the tween that the object has or gets for it.
  static Kind& Begin(SceneObject& object, float duration, const Value& to) {
    Kind& tween = object.GetOrAdd<Kind>();
    return Begin(object, duration, tween.CurrentValue(), to);
  }
  static Kind& Begin(SceneObject& object, float duration, const Value& from, const Value& to) {
    Kind& tween = object.GetOrAdd<Kind>();
    tween.Duration = duration;
    tween.From = from;
    tween.To = to;
    tween.Restart();
    return tween;
  }

  virtual Value CurrentValue() const = 0;

 private:
  virtual void Set(const Value& value) = 0;
  void Apply(float part) override { Set(part == 1 ? To : Lerp(From, To, part)); }

  FIELDS(TweenOf, From, To)
};

class TweenPosition : public TweenOf<TweenPosition, Vec3> {
 public:
  Vec3 CurrentValue() const override { return Object().Position; }

 private:
  void Set(const Vec3& position) override { Object().Position = position; }
};

class TweenScale : public TweenOf<TweenScale, Vec3> {
 public:
  Vec3 CurrentValue() const override { return Object().Scale; }

 private:
  void Set(const Vec3& scale) override { Object().Scale = scale; }
};

// In degrees, counter-clockwise.
class TweenRotation : public TweenOf<TweenRotation, float> {
 public:
  float CurrentValue() const override { return Object().Rotation; }

 private:
  void Set(const float& degrees) override { Object().Rotation = degrees; }
};

// Of the panel or widget on the object, and so of all below it.
class TweenAlpha : public TweenOf<TweenAlpha, float> {
 public:
  float CurrentValue() const override;

 private:
  void Set(const float& alpha) override;
};

// Of the widget on the object.
class TweenColor : public TweenOf<TweenColor, Color> {
 public:
  Color CurrentValue() const override;

 private:
  void Set(const Color& color) override;
};
class TweenWidth : public TweenOf<TweenWidth, float> {
 public:
  float CurrentValue() const override;

 private:
  void Set(const float& width) override;
};
class TweenHeight : public TweenOf<TweenHeight, float> {
 public:
  float CurrentValue() const override;

 private:
  void Set(const float& height) override;
};

// Along points, at an even speed; From and To are parts of the way.
class TweenPath : public TweenOf<TweenPath, float> {
 public:
  std::vector<Vec3> Points;

  // From where the object stands through all of them.
  static TweenPath& Begin(SceneObject& object, float duration, std::vector<Vec3> points);
  float CurrentValue() const override { return 0; }

 private:
  void Set(const float& part) override;
  FIELDS(TweenPath, Points)
};
