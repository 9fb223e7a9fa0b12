#pragma once

#include <SDL.h>

#include <string_view>

#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/scene/SceneObject.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/Hand.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/HandClock.h"

// Sends taps to the game as a touchscreen does. So the game ignores some of them, because they come too early or are
// the second tap of a double tap (see EarlyTaps.h). It never ignores taps from Hand.h for these reasons. The clock by
// which the game decides that only moves in Rest and HandClock::Run.
class Touchscreen {
 public:
  explicit Touchscreen(Vec2 size) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    Screen::Open({.Width = static_cast<int>(size.x), .Height = static_cast<int>(size.y)});
    Screen::TakeInput();
  }
  Touchscreen(const Touchscreen&) = delete;
  Touchscreen& operator=(const Touchscreen&) = delete;
  ~Touchscreen() { Screen::Close(); }

  // The player does not touch the screen for the given time, while the game runs on.
  static void Rest(float seconds) { HandClock::Run(seconds); }

  // Taps a place, in pixels from the lower left corner. The finger is down for one frame.
  static void Tap(Vec2 place) {
    Finger(SDL_FINGERDOWN, place);
    Engine::Frame(1.0f / 45);
    Finger(SDL_FINGERUP, place);
    Engine::Frame(1.0f / 45);
  }
  // Puts the finger down and lifts it within the same frame, as on a touchpad.
  static void TapBriefly(Vec2 place) {
    Finger(SDL_FINGERDOWN, place);
    Finger(SDL_FINGERUP, place);
    Engine::Frame(1.0f / 45);
  }
  // Taps the screen at the object's position, even if something else covers it.
  static void Tap(std::string_view name) { Tap(PlaceOf(name)); }
  static Vec2 PlaceOf(std::string_view name) { return Camera::ToPixels(Hand::Find(name)->WorldPosition()); }
  // Returns a place where a tap reaches the object, or {} if the object is hidden or covered. `part` is the preferred
  // place on the object, from {0, 0} to {1, 1}. If that is covered, tries places above and below it.
  static Vec2 FreePlaceOf(std::string_view name, Vec2 part = {0.5f, 0.5f}) {
    const SceneObject* object = Hand::Find(name);
    const BoxCollider* collider = object ? object->Get<BoxCollider>() : nullptr;
    for (const float y : {part.y, 0.5f, 0.2f, 0.8f}) {
      if (!collider) break;
      const Rect area = collider->Bounds();
      const Vec2 point = object->WorldPlacement()({area.x + area.width * part.x, area.y + area.height * y});
      const Vec2 place = Camera::ToPixels({point.x, point.y, 0});
      if (Touches::Pick(place) == object) return place;
    }
    return {};
  }

  static void Finger(Uint32 type, Vec2 place) {
    const Vec2 size = Screen::Pixels();
    SDL_Event event{};
    event.tfinger = {.type = type, .fingerId = 1, .x = place.x / size.x, .y = 1 - place.y / size.y};
    SDL_PushEvent(&event);
  }
  static void Key(Uint32 type, SDL_Keycode key) {
    SDL_Event event{};
    event.key.type = type;
    event.key.keysym.sym = key;
    SDL_PushEvent(&event);
  }

 private:
  HandClock m_clock;
};
