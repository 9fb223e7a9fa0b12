#pragma once

#include <deque>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "platform/base/Math.h"

class SceneObject;

// A player without a plan: taps, holds, drags, types and presses Back at random. It prefers buttons that it has rarely
// touched, and so reaches most of the game. It never quits the game, and never feeds bosses: in tests the client does
// not inform the server about their meals, so client and server would differ afterwards.
class RestlessFinger {
 public:
  explicit RestlessFinger(unsigned seed) : m_random(seed) {}

  // The seed, and the number of moves, can be set with RESTLESS_SEED and RESTLESS_MOVES in the environment.
  static unsigned Seed();
  static int MovesOr(int otherwise);

  // Makes one random move, and plays the frames that it takes.
  void Move();
  // Makes one move of a player who wants to go home: prefers buttons that close something, and the Back key.
  void MoveHomeward();

  // A random number from 0 to limit - 1
  int Below(int limit) { return static_cast<int>(m_random() % static_cast<unsigned>(limit)); }
  std::string LastMoves() const;
  std::size_t CountTouched() const { return m_times_touched.size(); }

 private:
  struct Target {
    std::string Name;  // the path: the names of all parents below the root, and its own
    Vec2 Pixels;
    const SceneObject* Object = nullptr;
  };

  static std::vector<Target> FindTargets();
  // Presses, for the given time, a random target that nothing covers. With a `way`, also drags it by that distance, in
  // pixels. Returns false if all targets are covered.
  bool TouchAny(const std::vector<Target>& targets, float seconds = 0, Vec2 way = {});
  // Presses the target for the given time. With a `way`, also drags it by that distance, in pixels.
  void Touch(const Target& target, float seconds, Vec2 way = {});
  void Type();
  void Back();
  void Note(std::string move);  // adds the move to those that LastMoves returns

  std::mt19937 m_random;
  std::map<std::string, int> m_times_touched;
  std::deque<std::string> m_last_moves;
};
