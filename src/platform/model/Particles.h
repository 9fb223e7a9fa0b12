#pragma once

#include <vector>

#include "platform/model/Renderer.h"

// Many small copies of its picture that leave the object, fly for a while and vanish: sparks, smoke, leaves. Of two
// numbers each particle takes one in between.
class Particles : public Renderer {
 public:
  float Rate = 20;             // how many leave in a second
  int Burst = 0;               // how many more leave at the start of the emission
  Vec2 Area;                   // around the object, where they begin
  Vec2 Life{0.6f, 1};          // in seconds
  Vec2 Direction{60, 120};     // in degrees; 0 is to the right, 90 up
  Vec2 Speed{60, 120};         // in units a second
  float Gravity = 0;           // what the speed upwards loses in a second
  Vec2 Size{1, 0.3f};          // at the beginning and at the end of a life
  Vec2 Spin;                   // in degrees a second
  Color EndColor{1, 1, 1, 0};  // MainColor at the beginning turns into this

  void SetEmitting(bool emitting);  // those that fly go on
  void Play() { m_paused = false; }
  void Pause() { m_paused = true; }

  Rect Bounds() const override { return m_bounds; }

 private:
  struct Particle {
    Vec2 Place, Speed;
    float Age = 0, Life = 1, Rotation = 0, Spin = 0;
  };

  void Created() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  void Emit();

  bool m_emitting = true;
  bool m_paused = false;
  float m_due = 0;  // particles, or a part of one, that have yet to leave
  std::vector<Particle> m_flying;
  Rect m_bounds;

  FIELDS(Particles, m_emitting, Rate, Burst, Area, Life, Direction, Speed, Gravity, Size, Spin, EndColor)
};
