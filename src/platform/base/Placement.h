#pragma once

#include "platform/base/Math.h"

// Where an object stands: its point (x, y) is drawn at Origin + Right * x + Up * y.
struct Placement {
  Vec2 Origin, Right{1, 0}, Up{0, 1};

  Vec2 operator()(Vec2 point) const { return Origin + Right * point.x + Up * point.y; }
  // The upright rectangle around the placed one.
  Rect Around(const Rect& area) const {
    const Vec2 corner = (*this)({area.x, area.y}), right = Right * area.width, up = Up * area.height;
    return {corner.x + std::min(right.x, 0.0f) + std::min(up.x, 0.0f),
            corner.y + std::min(right.y, 0.0f) + std::min(up.y, 0.0f), std::abs(right.x) + std::abs(up.x),
            std::abs(right.y) + std::abs(up.y)};
  }
  // The placement, outside, of what stands at `inner` within this object.
  Placement operator*(const Placement& inner) const {
    return {(*this)(inner.Origin), Right * inner.Right.x + Up * inner.Right.y, Right * inner.Up.x + Up * inner.Up.y};
  }
  // From outside into the object; its origin where the object has no extent.
  Vec2 ToLocal(Vec2 point) const {
    const float extent = Right.x * Up.y - Right.y * Up.x;
    if (extent == 0) return {};
    const Vec2 from = point - Origin;
    return {(from.x * Up.y - from.y * Up.x) / extent, (from.y * Right.x - from.x * Right.y) / extent};
  }
};

// Of what is drawn larger or smaller than it is, and keeps the middle of the area in its place.
inline Placement ScaledAround(const Rect& area, float scale) {
  const Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
  return {middle * (1 - scale), {scale, 0}, {0, scale}};
}
