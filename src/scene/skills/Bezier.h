#pragma once

#include "platform/base/Math.h"

// A cubic Bezier curve from p0 to p3. The control points are relative to their ends: p1 to p0, and p2 to p3.
struct Bezier {
  Vec2 p0, p1, p2, p3;

  Vec2 GetPointAtTime(float t) const {
    const Vec2 c = p1 * 3;
    const Vec2 b = (p3 + p2 - (p0 + p1)) * 3 - c;
    const Vec2 a = p3 - p0 - c - b;
    return a * (t * t * t) + b * (t * t) + c * t + p0;
  }
};
