#pragma once

#include <algorithm>
#include <cmath>

struct Vec2 {
  float x = 0, y = 0;
  bool operator==(const Vec2&) const = default;
  constexpr Vec2 operator+(Vec2 b) const { return {x + b.x, y + b.y}; }
  constexpr Vec2 operator-(Vec2 b) const { return {x - b.x, y - b.y}; }
  constexpr Vec2 operator*(float k) const { return {x * k, y * k}; }
  float Length() const { return std::sqrt(x * x + y * y); }
};

// x points right, y up and z into the screen.
struct Vec3 {
  float x = 0, y = 0, z = 0;
  bool operator==(const Vec3&) const = default;
  constexpr Vec3 operator+(Vec3 b) const { return {x + b.x, y + b.y, z + b.z}; }
  constexpr Vec3 operator-(Vec3 b) const { return {x - b.x, y - b.y, z - b.z}; }
  constexpr Vec3 operator*(float k) const { return {x * k, y * k, z * k}; }
  float Length() const { return std::sqrt(x * x + y * y + z * z); }
};

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Color&) const = default;
  constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
  constexpr Color operator-(const Color& o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
  constexpr Color operator*(float k) const { return {r * k, g * k, b * k, a * k}; }
};

// (x, y) is the lower left corner.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  bool operator==(const Rect&) const = default;
  bool Contains(Vec2 point) const {
    return point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height;
  }
  bool Touches(const Rect& other) const {
    return x <= other.x + other.width && other.x <= x + width && y <= other.y + other.height && other.y <= y + height;
  }
};

// The area that both rectangles cover. Its width or height is 0 if they do not overlap.
inline Rect Intersection(const Rect& a, const Rect& b) {
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0.0f),
          std::max(std::min(a.y + a.height, b.y + b.height) - y, 0.0f)};
}
// The smallest rectangle that covers both.
inline Rect Union(const Rect& a, const Rect& b) {
  const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
  return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

template <class Value>
constexpr Value Lerp(Value from, Value to, float part) {
  return from + (to - from) * part;
}

// part / whole, clamped to the range from 0 to 1. Returns 0 if the whole is 0.
constexpr float Fraction(double part, double whole) {
  return whole > 0 && part > 0 ? static_cast<float>(std::min(part / whole, 1.0)) : 0;
}
