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
  const Vec2 size = MainTexture.Size();
  // How far a picture can extend from the position of its particle, in its largest size and at any rotation.
  const float reach = size.Length() * std::max(Size.x, Size.y) / 2;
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
  const Vec2 size = MainTexture.Size();
  for (const Particle& each : m_flying) {
    const float age = each.Age / each.Life, scale = Lerp(Size.x, Size.y, age);
    const float angle = each.Rotation * DegreesToRadians;
    const Vec2 right = Vec2{std::cos(angle), std::sin(angle)} * scale, up{-right.y, right.x};
    canvas.Draw(MainTexture, {-size.x / 2, -size.y / 2, size.x, size.y}, place * Placement{each.Place, right, up},
                Tint(paint, Lerp(MainColor, EndColor, age)));
  }
}
