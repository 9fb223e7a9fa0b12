#pragma once

#include <deque>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "platform/base/Math.h"

class SceneObject;

// A player without a plan: taps, holds, drags, types and presses Back at random. It likes best what it has touched
// least, and so gets to see much. It leaves quitting alone, and the meals of bosses, of which no server hears.
class RestlessFinger {
 public:
  explicit RestlessFinger(unsigned seed) : m_random(seed) {}

  // For another or a longer look: RESTLESS_SEED and RESTLESS_MOVES in the environment.
  static unsigned Seed();
  static int MovesOr(int otherwise);

  // One move, and the frames that it takes.
  void Move();
  // One move of a player who has had enough: Back, a button that leads out, or else any.
  void MoveHomeward();

  int Below(int limit) { return static_cast<int>(m_random() % static_cast<unsigned>(limit)); }
  std::string LastMoves() const;
  std::size_t CountTouched() const { return m_times_touched.size(); }

 private:
  struct Target {
    std::string Name;  // with those of the objects above it
    Vec2 Pixels;
    const SceneObject* Object = nullptr;
  };

  static std::vector<Target> FindTargets();
  // One of them over which nothing lies. False without any.
  bool TouchOneOf(const std::vector<Target>& targets, float seconds = 0, Vec2 way = {});
  void Touch(const Target& target, float seconds, Vec2 way = {});
  void Type();
  void Back();
  void Note(std::string move);

  std::mt19937 m_random;
  std::map<std::string, int> m_times_touched;
  std::deque<std::string> m_last_moves;
};
