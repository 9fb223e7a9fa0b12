#pragma once

#include <chrono>
#include <limits>
#include <utility>
#include <vector>

#include "platform/base/Event.h"
#include "platform/base/Math.h"
#include "platform/draw/Input.h"
#include "platform/scene/Ref.h"

class Component;
class SceneObject;
class Terms;

// What the player's fingers do, and whom they touch: of all colliders under a finger, the one that is drawn last.
//
// All components of that object hear Pressed(true), Dragged, Pressed(false) and Clicked, in this order. A movement is a
// drag from 8 units on, where a component or a scroll view around the object takes it, and then there is no click. The
// release goes to the object that was pressed, wherever the finger is; a click is a release over that object. A press
// ends, without a click, as soon as its object is hidden, switched off or destroyed.
//
// A hand that taps on in one place means what lay there at its first tap. What has come to lie there since, however
// that came, hears it once a double click is over; what spends, gives away, begins or ends something not before it has
// lain there for a moment, with its price, and the hand has rested there, then or before: see Terms. In any other place
// a tap is meant, but for the first one on what is dear. Who has tapped on at one thing in one place for
// HandRest::Patience, while nothing else heard him, is heard by it in any case.
class Touches {
 public:
  static constexpr float DoubleTap = 0.2f;       // seconds within which the second half comes
  static constexpr float SlowDoubleTap = 0.48f;  // in a panel, on a switch, or where the first half opened something
  static constexpr float TimeToLook = 0.8f;      // for what has come there with terms
  static constexpr float TimeToRead = 1.6f;      // without a tap: a hand that wants to get on rests for up to 1.5

  // The clock that tells how quickly the player taps, and for how long he rests. A test may put its own there.
  using Time = std::chrono::steady_clock::time_point;
  static inline Time (*Now)() = std::chrono::steady_clock::now;

  // Takes the input since the last frame. To be called as Engine::HandleInput, and while the game is paused.
  static void HandleInput();
  // The same for input that comes from elsewhere.
  static void Handle(const InputEvent& event);

  // Touches of what hangs in no panel: the object, or null where there is nothing. After its components have heard
  // them, but a click before: what the click closes must not be what it has just opened.
  static inline Event<SceneObject*, bool> OnWorldPress;
  static inline Event<SceneObject*, Vec2> OnWorldDrag;  // by so many pixels
  static inline Event<SceneObject*> OnWorldClick;

  // A button was clicked, and neither its handlers nor what they have opened has begun a sound.
  static inline Event<> OnUnheardClick;
  // To be called in Clicked by what the player takes for a button.
  static void ExpectSound() { s_expects_sound = true; }
  static bool WasClickHeard();  // in this frame, by what it has begun

  // The fingers that are down, and where: in pixels from the lower left corner of the screen, the oldest first. Without
  // any, Position is where the last one was.
  static int Count();
  // For how many seconds the player's hand has been still: no finger has come down, moved or been lifted, nor the Back
  // key, and none has held a button or a slider. One that only lies there holds the screen.
  static float Rest() { return s_rest; }
  static Vec2 Position(int finger = 0);
  // Where the finger is that presses the object; without one, where the last finger was.
  static Vec2 PositionOn(const SceneObject& object);

  // Whether the present touch, or the Back key, can be meant for the object: it may have come up under the player's
  // hand by itself. What scripts and tests touch by its name is always meant.
  static bool IsMeantFor(const SceneObject& object);

  // Whether the player has yet to read it, so that a tap on it comes too early. To be asked as it is drawn; what the
  // last frame did not show is new.
  static bool IsUnread(const Terms& terms, bool is_new);

  // The panel has waited for a hand that rests, and was seen meanwhile. So its terms are read, whatever lay over them
  // when the player tapped there.
  static void TakeAsRead(const SceneObject& panel);

  // Called where panels open and the camera moves, so that no screen has to. If a tap did that, some take their time
  // for the second half of a double click, which must neither end it nor hit what has come there with it.
  static void ExpectSecondHalf();

  // Whether what runs now does so because of a touch.
  static bool IsByPlayer() { return s_is_handling; }
  // So does what runs while one of these lives: a finger has asked for it a moment ago, unless it says otherwise.
  class ByPlayer {
   public:
    explicit ByPlayer(bool is_asked_for = true) : m_was_handling(std::exchange(s_is_handling, is_asked_for)) {}
    ByPlayer(const ByPlayer&) = delete;
    ByPlayer& operator=(const ByPlayer&) = delete;
    ~ByPlayer() { s_is_handling = m_was_handling; }

   private:
    const bool m_was_handling;
  };

  // Of a key other than Back that goes down while nobody types, and of each that is lifted.
  static inline Event<KeyCode, bool /*down*/> OnKey;

  // The Back key went down in this frame.
  static bool WentBack();

  // The window is minimised, or the game has left the screen: no frames until it is back.
  static bool IsPaused();

  // What a finger there would touch; null for nothing.
  static SceneObject* Pick(Vec2 pixels);

  // Ends all presses of the object, without a click.
  static void End(const SceneObject& object);
  // Takes a finger away, without a click. For who has set it down himself and ends before it is lifted.
  static void Forget(int number);
  // As if no finger had ever touched the screen. For tests.
  static void Reset();

 private:
  struct Finger {
    int Number = 0;
    Vec2 Start, Place;  // in pixels
    Vec2 Told;          // up to where drags were reported
    Vec2 Resting;       // around which it has only trembled since
    Ref<SceneObject> Object;
    bool TouchedSomething = false;        // which may be gone by now
    std::vector<Ref<Component>> Hearing;  // the object's components, and a scroll view around it
    bool TouchesWorld = false;
    bool IsDeaf = false, IsStray = false;
    bool HoldsButton = false;  // or a slider, or has, as that may be gone by now
    bool IsPressTold = false;  // that of a stray one only once it drags
    bool IsDragging = false;
  };

  static long ThisFrame();  // also for what comes before it
  static void SoundClick();
  static void Press(const InputEvent& event);
  static void TellPress(int number);
  static void Move(const InputEvent& event);
  static void Release(const InputEvent& event);
  static void Drag(Finger& finger, Vec2 pixels);
  static void Scroll(const InputEvent& event);
  static void TakeKey(const InputEvent& event);
  static Finger* Find(int number);

  static inline std::vector<Finger> s_fingers;
  static inline Vec2 s_last_place;
  static inline long s_back_frame = -1, s_heard_frame = -1;
  static inline float s_rest = std::numeric_limits<float>::infinity();
  static inline bool s_is_in_frame = false;
  static inline bool s_is_by_player = false;  // what was handled last
  static inline bool s_is_handling = false;
  static inline bool s_expects_sound = false;
  static inline bool s_is_paused = false;
};
