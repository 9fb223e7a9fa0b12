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

// Notifies the components of the object under each finger: calls Pressed(true), Dragged, Pressed(false) and Clicked, in
// this order. If a component accepts the drag, or the finger has left the object, there is no click.
//
// Taps on what the player cannot have seen yet are ignored: see EarlyTaps.
class Touches {
 public:
  // The clock that measures how quickly the player taps. HandleInput advances it by Engine::RealFrameTime. Tests
  // replace it.
  using Time = std::chrono::steady_clock::time_point;
  static Time TimeOfFrames();
  static inline Time (*Now)() = TimeOfFrames;

  // Handles the input since the last call. Must also be called while the game is paused, to notice when the pause ends.
  static void HandleInput();
  // Handles one event, which comes from the window or is simulated.
  static void Handle(const InputEvent& event);

  // Raised for touches meant for the scene, not for a panel. The first argument is the touched object, or null.
  static inline Event<SceneObject*, bool> OnWorldPress;  // true: a finger went down; false: it was lifted
  static inline Event<SceneObject*, Vec2> OnWorldDrag;   // the movement in pixels
  static inline Event<SceneObject*> OnWorldClick;

  // To be called when a button is clicked. If the click starts no sound, OnUnheardClick is raised to play the common
  // click sound.
  static void ExpectSound() { s_expects_sound = true; }
  static inline Event<> OnUnheardClick;
  static bool WasClickHeard();  // whether a click in this frame has started a sound other than the common click sound

  static int Count();  // how many fingers are down now
  // The position of a finger, in pixels from the lower left corner of the screen. Finger 0 has been down longest. If
  // there is no such finger, returns the place where a finger or the mouse was last seen.
  static Vec2 Position(int finger = 0);
  // The position of the finger that presses the object. If there is none, the place where a finger or the mouse was
  // last seen.
  static Vec2 PositionOn(const SceneObject& object);

  // Whether the player's present touch, or the Back key, may close the panel. False while the panel ignores taps.
  static bool IsMeantFor(const SceneObject& panel);

  // Whether the running code was triggered by a touch or a key of the player. A panel that opens without such
  // input usually ignores taps at first.
  static bool IsByPlayer() { return s_is_by_player; }
  // While an object of this class exists, IsByPlayer returns the given value. For code that a touch has triggered, but
  // that runs later.
  class ByPlayer {
   public:
    explicit ByPlayer(bool is_by_player = true) : m_before(std::exchange(s_is_by_player, is_by_player)) {}
    ByPlayer(const ByPlayer&) = delete;
    ByPlayer& operator=(const ByPlayer&) = delete;
    ~ByPlayer() { s_is_by_player = m_before; }

   private:
    const bool m_before;
  };

  // Raised when a key is pressed or released. Left out are presses of the Back key (see WentBack), and presses while
  // the player types in a text field.
  static inline Event<KeyCode, bool /*down*/> OnKey;

  // Whether the Back key went down in this frame. False if it has only ended the typing in a text field.
  static bool WentBack();

  // Whether the window is minimised or the app is in the background. No frames are played then.
  static bool IsPaused();

  // The object that a finger at this position would touch, or null.
  static SceneObject* Pick(Vec2 pixels);

  // Ends all presses of the object, without a click.
  static void End(const SceneObject& object);
  // Removes a finger without reporting a release or a click.
  static void Forget(int number);
  // Forgets all touches so far. For tests.
  static void Reset();

 private:
  struct Finger {
    int Number = 0;     // 0 for the mouse and for the first finger
    Vec2 Start, Place;  // where the finger went down, and where it is now, in pixels
    Vec2 DraggedTo;     // where the finger was when its drag was last reported; equal to Start until the first report
    Vec2 RestingPlace;  // where the finger rests; a movement of less than 8 units from here is only trembling
    Ref<SceneObject> Object;
    bool TouchedSomething = false;          // the finger went down on an object, which may be destroyed by now
    std::vector<Ref<Component>> Listeners;  // the components that are notified: see ListenersOf
    bool TouchesWorld = false;              // the finger went down outside of all panels, and not on a disabled object
    // EarlyTaps ignores this tap, usually because its target has only just appeared. The finger can still drag.
    bool IsTooEarly = false;
    bool HoldsButton = false;  // the player holds a button or slider, which may be destroyed by now
    bool IsPressReported = false;
    bool IsDragging = false;
  };

  static long ThisFrame();
  static void PlaySoundForClick();
  static void Press(const InputEvent& event);
  static Finger NewFinger(const InputEvent& event, SceneObject* object);
  static std::vector<Ref<Component>> ListenersOf(const SceneObject& object);
  static void ReportPress(int number);
  static void Move(const InputEvent& event);
  static void Release(const InputEvent& event);
  static std::vector<Ref<Component>> ReportRelease(const Finger& finger);
  static void ReportClick(const Finger& finger, const std::vector<Ref<Component>>& pressed);
  static void Drag(const Finger& finger, Vec2 pixels);
  static void ChooseScrollView(const Finger& finger, Vec2 direction);
  static void Scroll(const InputEvent& event);
  static void TakeKey(const InputEvent& event);
  static void TakeBackKey(bool is_repeated);
  static void Pause(bool is_paused);
  static Finger* Find(int number);

  static inline std::vector<Finger> s_fingers;
  static inline Vec2 s_last_place;
  static inline Time s_time;
  static inline long s_frame_of_back_key = -1;        // the frame in which WentBack returns true; -1: none
  static inline long s_frame_of_audible_click = -1;   // the frame of the last click with a sound of its own; -1: none
  static inline bool s_is_in_handle_input = false;    // HandleInput is running
  static inline bool s_is_input_from_window = false;  // false if a script or a test has passed the input to Handle
  static inline bool s_is_by_player = false;          // a real or simulated touch or key has caused the running code
  static inline bool s_expects_sound = false;         // a button was clicked, and the click has started no sound yet
  static inline bool s_is_paused = false;
};
