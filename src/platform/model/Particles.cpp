#include "platform/model/Particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/base/Random.h"

COMPONENT(Particles)

namespace {

constexpr std::size_t MostParticles = 500;
constexpr float DegreesToRadians = std::numbers::pi_v<float> / 180;

float RandomBetween(Vec2 limits) { return Lerp(limits.x, limits.y, Random::Shared().Value()); }

}  // namespace

void Particles::Created() {
  Renderer::Created();
  if (m_emitting) m_due_particles = static_cast<float>(Burst);
}

void Particles::SetEmitting(bool emitting) {
  if (emitting && !m_emitting) m_due_particles = static_cast<float>(Burst);
  m_emitting = emitting;
}

// Adds a particle with a random place, direction, speed, life and spin, each within its limits.
void Particles::Emit() {
  const float angle = RandomBetween(Direction) * DegreesToRadians, speed = RandomBetween(Speed);
  m_flying.push_back({.Place = {RandomBetween({-Area.x / 2, Area.x / 2}), RandomBetween({-Area.y / 2, Area.y / 2})},
                      .Speed = Vec2{std::cos(angle), std::sin(angle)} * speed,
                      .Life = std::max(RandomBetween(Life), 0.01f),
                      .Spin = RandomBetween(Spin)});
}

// Emits the due particles unless too many are flying, moves all of them, and removes those whose life is over.
void Particles::Step(float seconds) {
  if (m_paused) return;
  if (m_emitting) m_due_particles += Rate * seconds;
  while (m_due_particles >= 1) {
    --m_due_particles;
    if (m_flying.size() < MostParticles) Emit();
  }
  const Vec2 picture_size = MainTexture.Size();
  // How far a picture can extend from the position of its particle, at any rotation. During a particle's life, its
  // scale changes from Size.x to Size.y, so the greater one counts.
  const float reach = picture_size.Length() * std::max(Size.x, Size.y) / 2;
  m_bounds = {};
  for (Particle& each : m_flying) {
    each.Age += seconds;
    each.Speed.y -= Gravity * seconds;
    each.Place = each.Place + each.Speed * seconds;
    each.Rotation += each.Spin * seconds;
    m_bounds = Union(m_bounds, {each.Place.x - reach, each.Place.y - reach, 2 * reach, 2 * reach});
  }
  std::erase_if(m_flying, [](const Particle& each) { return each.Age >= each.Life; });
}

// Draws the picture once for each particle. Size and colour change with the particle's age.
void Particles::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  const Vec2 picture_size = MainTexture.Size();
  for (const Particle& each : m_flying) {
    const float age = each.Age / each.Life;  // from 0 to 1
    // Size.x is the scale at the start of a particle's life, and Size.y that at the end.
    const float scale = Lerp(Size.x, Size.y, age);
    const float angle = each.Rotation * DegreesToRadians;
    const Vec2 right = Vec2{std::cos(angle), std::sin(angle)} * scale, up{-right.y, right.x};
    canvas.Draw(MainTexture, {-picture_size.x / 2, -picture_size.y / 2, picture_size.x, picture_size.y},
                place * Placement{each.Place, right, up}, Tint(paint, Lerp(MainColor, EndColor, age)));
  }
}
