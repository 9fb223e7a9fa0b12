#pragma once

#include "platform/base/Math.h"

// A cubic curve from p0 to p3. Its handles count from their ends: p1 from p0, p2 from p3.
struct Bezier {
  Vec2 p0, p1, p2, p3;

  Vec2 GetPointAtTime(float t) const {
    const Vec2 c = p1 * 3;
    const Vec2 b = (p3 + p2 - (p0 + p1)) * 3 - c;
    const Vec2 a = p3 - p0 - c - b;
    return a * (t * t * t) + b * (t * t) + c * t + p0;
  }
};
