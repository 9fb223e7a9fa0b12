#pragma once

#include <cmath>

struct Vec2 {
  float x = 0, y = 0;
  bool operator==(const Vec2&) const = default;
  constexpr Vec2 operator+(Vec2 b) const { return {x + b.x, y + b.y}; }
  constexpr Vec2 operator-(Vec2 b) const { return {x - b.x, y - b.y}; }
  constexpr Vec2 operator*(float k) const { return {x * k, y * k}; }
  float Length() const { return std::sqrt(x * x + y * y); }
};

// x to the right, y up; a smaller z is nearer.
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
};

// From its lower left corner.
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

template <class Value>
constexpr Value Lerp(Value from, Value to, float part) {
  return from + (to - from) * part;
}
