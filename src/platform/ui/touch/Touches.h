#pragma once

#include <chrono>
#include <utility>
#include <vector>

#include "platform/base/Event.h"
#include "platform/base/Math.h"
#include "platform/draw/Input.h"
#include "platform/scene/Ref.h"

class Component;
class SceneObject;

// Takes the input of the window, finds the object under each finger, and notifies its components. Of several objects
// there, the one that is drawn last is touched.
//
// The components of the touched object get Pressed(true), Dragged, Pressed(false) and Clicked, in this order:
// - A movement of 8 units or more is a drag if a component takes it, or a scroll view around the object. A drag ends
//   without a click.
// - The release goes to the pressed object, wherever the finger is. It is a click if the finger is still over it.
// - A press ends without a click as soon as the object is hidden, switched off or destroyed.
// - Taps on what the player cannot have seen yet are ignored: see EarlyTaps.
class Touches {
 public:
  // The clock for everything that depends on how quickly the player taps. It adds up the frames; tests replace it.
  using Time = std::chrono::steady_clock::time_point;
  static Time TimeOfFrames();
  static inline Time (*Now)() = TimeOfFrames;

  // Handles the input since the last frame. The program sets it as Engine::HandleInput, and also calls it while the
  // game is paused.
  static void HandleInput();
  // Handles one event of a script or a test.
  static void Handle(const InputEvent& event);

  // Touches outside of all panels, with the touched object, or null where there is none. They are raised after the
  // object's components have been notified, but OnWorldClick before: a panel that the click opens must not be closed by
  // the same click.
  static inline Event<SceneObject*, bool> OnWorldPress;
  static inline Event<SceneObject*, Vec2> OnWorldDrag;  // the movement in pixels
  static inline Event<SceneObject*> OnWorldClick;

  // Buttons without a sound of their own make a common one. A component calls ExpectSound in Clicked if the player
  // takes it for a button. If no sound begins until the next frame, OnUnheardClick is raised.
  static void ExpectSound() { s_expects_sound = true; }
  static inline Event<> OnUnheardClick;
  static bool WasClickHeard();  // whether a click in this frame has begun a sound

  // The fingers that are down now, the oldest first. Positions are in pixels from the lower left corner of the screen.
  static int Count();
  // Without such a finger, the last known position.
  static Vec2 Position(int finger = 0);
  // The finger that presses the object; without one, the last known position.
  static Vec2 PositionOn(const SceneObject& object);

  // Whether the player's present touch, or the Back key, may close or answer the panel. False if the panel has opened
  // by itself and he has yet to see it. Always true for scripts and tests.
  static bool IsMeantFor(const SceneObject& panel);

  // Whether the player has caused what runs now, by a touch or a key. A panel that opens otherwise has opened by
  // itself.
  static bool IsByPlayer() { return s_is_by_player; }
  // While one lives, IsByPlayer gives its value. For code that runs later than the touch that has caused it.
  class ByPlayer {
   public:
    explicit ByPlayer(bool is_by_player = true) : m_before(std::exchange(s_is_by_player, is_by_player)) {}
    ByPlayer(const ByPlayer&) = delete;
    ByPlayer& operator=(const ByPlayer&) = delete;
    ~ByPlayer() { s_is_by_player = m_before; }

   private:
    const bool m_before;
  };

  // A key other than Back went down while no text field was in use, or any key was lifted.
  static inline Event<KeyCode, bool /*down*/> OnKey;

  // Whether the Back key went down in this frame.
  static bool WentBack();

  // Whether the window is minimised or the app is in the background. There are no frames meanwhile.
  static bool IsPaused();

  // The object that a finger would touch there, or null.
  static SceneObject* Pick(Vec2 pixels);

  // Ends all presses of the object, without a click.
  static void End(const SceneObject& object);
  // Removes a finger, without a click. For code that has set one down through Handle and ends before it lifts it.
  static void Forget(int number);
  // Forgets all touches so far. For tests.
  static void Reset();

 private:
  struct Finger {
    int Number = 0;
    Vec2 Start, Place;  // in pixels
    Vec2 DraggedTo;     // the position of the last Dragged
    Vec2 Resting;       // the middle of its trembling since it last moved
    Ref<SceneObject> Object;
    bool TouchedSomething = false;          // stays true when the object is gone
    std::vector<Ref<Component>> Listeners;  // the object's components, and the scroll views around it
    bool TouchesWorld = false;
    bool IsTooEarly = false;   // only a drag is reported, no tap
    bool HoldsButton = false;  // or a slider; stays true when it is gone
    bool IsPressReported = false;
    bool IsDragging = false;
  };

  static long ThisFrame();
  static void MakeClickHeard();
  static void Press(const InputEvent& event);
  static std::vector<Ref<Component>> ListenersOf(const SceneObject& object);
  static void ReportPress(int finger);
  static void Move(const InputEvent& event);
  static void Release(const InputEvent& event);
  static std::vector<Ref<Component>> ReportRelease(const Finger& finger);
  static void ReportClick(const Finger& finger, const std::vector<Ref<Component>>& pressed);
  static void Drag(Finger& finger, Vec2 pixels);
  static void Scroll(const InputEvent& event);
  static void TakeKey(const InputEvent& event);
  static void Pause(bool is_paused);
  static Finger* Find(int number);

  static inline std::vector<Finger> s_fingers;
  static inline Vec2 s_last_place;
  static inline Time s_time;
  static inline long s_back_frame = -1, s_heard_frame = -1;
  static inline bool s_is_in_frame = false;    // HandleInput runs
  static inline bool s_is_real_touch = false;  // the last event came from the window, not from a script or a test
  static inline bool s_is_by_player = false;
  static inline bool s_expects_sound = false;
  static inline bool s_is_paused = false;
};
