#pragma once

#include "platform/base/Math.h"

// The position, rotation and scale of an object in outer coordinates, such as those of its parent or of the screen.
struct Placement {
  Vec2 Origin, Right{1, 0}, Up{0, 1};

  Vec2 operator()(Vec2 point) const { return Origin + Right * point.x + Up * point.y; }
  // Applies the placement to `area`, and returns the smallest upright rectangle that contains the result.
  Rect Around(const Rect& area) const {
    const Vec2 corner = (*this)({area.x, area.y}), right = Right * area.width, up = Up * area.height;
    return {corner.x + std::min(right.x, 0.0f) + std::min(up.x, 0.0f),
            corner.y + std::min(right.y, 0.0f) + std::min(up.y, 0.0f), std::abs(right.x) + std::abs(up.x),
            std::abs(right.y) + std::abs(up.y)};
  }
  // Combines the placement of a parent with that of its child, `inner`, which is relative to the parent.
  Placement operator*(const Placement& inner) const {
    return {(*this)(inner.Origin), Right * inner.Right.x + Up * inner.Right.y, Right * inner.Up.x + Up * inner.Up.y};
  }
  // Converts a point from the outer coordinates to the object's own: the reverse of operator().
  Vec2 ToLocal(Vec2 point) const {
    const float extent = Right.x * Up.y - Right.y * Up.x;
    if (extent == 0) return {};
    const Vec2 from = point - Origin;
    return {(from.x * Up.y - from.y * Up.x) / extent, (from.y * Right.x - from.x * Right.y) / extent};
  }
};

// Scales an object so that the middle of the area stays where it is.
inline Placement ScaledAround(const Rect& area, float scale) {
  const Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
  return {middle * (1 - scale), {scale, 0}, {0, scale}};
}
