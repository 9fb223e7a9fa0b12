#pragma once

#include <vector>

#include "platform/model/Renderer.h"

// A particle system: many copies of its picture leave the object, fly for a while and vanish, like sparks.
class Particles : public Renderer {
 public:
  float Rate = 20;             // new particles per second
  int Burst = 0;               // additional particles at the start of the emission
  Vec2 Area;                   // the size of the area around the object in which the particles start
  Vec2 Life{0.6f, 1};          // the shortest and the longest life of a particle, in seconds
  Vec2 Direction{60, 120};     // the limits for the direction of flight, in degrees; 0 is to the right, 90 up
  Vec2 Speed{60, 120};         // the limits for the speed at the start, in units per second
  float Gravity = 0;           // the acceleration downwards, in units per second squared
  Vec2 Size{1, 0.3f};          // the scale at the start and at the end of a particle's life
  Vec2 Spin;                   // the limits for the speed of rotation, in degrees per second
  Color EndColor{1, 1, 1, 0};  // the colour at the end of a particle's life; at the start it is MainColor

  // Starts or stops the emission. Particles that are already flying stay until the end of their lives.
  void SetEmitting(bool emitting);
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
  float m_due_particles = 0;  // how many particles have to be emitted now; a fraction is kept for the next step
  std::vector<Particle> m_flying;
  Rect m_bounds;

  FIELDS(Particles, m_emitting, Rate, Burst, Area, Life, Direction, Speed, Gravity, Size, Spin, EndColor)
};
