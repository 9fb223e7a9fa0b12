#pragma once

#include <vector>

#include "platform/base/Enum.h"
#include "platform/scene/BoundEvent.h"
#include "platform/scene/Component.h"

ENUM(TweenCurve, Linear, EaseIn, EaseOut, EaseInOut, Overshoot, Shake)  // Shake returns to the start value
ENUM(TweenStyle, Once, Loop, PingPong)

// Changes a value of its object, such as the position, from `From` to `To` over time. A tween that is enabled in
// the template plays as soon as its object is shown.
class Tween : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  float Duration = 0.3f;
  float Delay = 0;  // seconds to wait before the first motion, and after each Reset or Restart
  TweenCurve Curve = TweenCurve::EaseInOut;
  TweenStyle Style;
  int Group = 0;  // a number by which a panel finds the tweens that it plays together

  // Raised when the tween has played to its end, in either direction. A tween that repeats does not raise it.
  BoundEvent<> OnEnd;

  // PlayForward goes on to the value `To`, and PlayReverse goes back to the value `From`. Both continue from the point
  // that the tween has reached.
  void PlayForward() { Play(true); }
  void PlayReverse() { Play(false); }
  void Play(bool forward);
  void Reset();    // puts the value back to From
  void Restart();  // plays from the start
  void Stop() { SetOn(false); }
  bool IsPlaying() const { return IsOn(); }

  // Returns the tween that has raised OnEnd, or null if no handler of OnEnd is running.
  static Tween* Current();

 protected:
  // Sets the animated value. `part` is 0 for From, and 1 for To. Some curves also pass numbers below 0 or above 1.
  virtual void Apply(float part) = 0;

 private:
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
  void MoveOn(float seconds);
  void End();

  float m_progress = 0;  // the point in time that the tween has reached: 0 is the start, 1 the end
  float m_waited = 0;    // seconds of Delay that have passed
  bool m_forward = true;

  FIELDS(Tween, Duration, Delay, Curve, Style, Group, OnEnd)
};

// Base of all tweens for a value of the type Value. `Kind` is the derived class, such as TweenPosition.
template <class Kind, class Value>
class TweenOf : public Tween {
 public:
  Value From{}, To{};

  // Plays a tween on the object, from its present value or from the given one. Uses the tween of this kind that the
  // object already has, or adds one.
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

// Animates the opacity of the object's widget or panel, including its child objects.
class TweenAlpha : public TweenOf<TweenAlpha, float> {
 public:
  float CurrentValue() const override;

 private:
  void Set(const float& alpha) override;
};

// Animates the colour of the widget on the object.
class TweenColor : public TweenOf<TweenColor, Color> {
 public:
  Color CurrentValue() const override;

 private:
  void Set(const Color& color) override;
};
// Animates the width of the widget on the object.
class TweenWidth : public TweenOf<TweenWidth, float> {
 public:
  float CurrentValue() const override;

 private:
  void Set(const float& width) override;
};
// Animates the height of the widget on the object.
class TweenHeight : public TweenOf<TweenHeight, float> {
 public:
  float CurrentValue() const override;

 private:
  void Set(const float& height) override;
};

// Moves the object along a path through several points. From and To are places on it: 0 is the beginning, 1 the end.
class TweenPath : public TweenOf<TweenPath, float> {
 public:
  std::vector<Vec3> Points;

  // Starts at the object's present position and passes through all points at a constant speed.
  static TweenPath& Begin(SceneObject& object, float duration, std::vector<Vec3> points);
  float CurrentValue() const override { return 0; }

 private:
  void Set(const float& part) override;
  FIELDS(TweenPath, Points)
};
