#include "platform/ui/touch/Touches.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/scene/FrameLoop.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Camera.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/EarlyTaps.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "platform/ui/widgets/Button.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/ProgressBar.h"
#include "platform/ui/widgets/ScrollView.h"
#include "platform/ui/widgets/TextInput.h"

namespace {

constexpr float DragThreshold = 8;  // UI units

float Distance(Vec2 a, Vec2 b) { return (a - b).Length() * Screen::UnitsPerPixel(); }

// Notices whether a sound begins while this object exists. Loops do not count.
struct SoundWatch : Listener {
  SoundWatch() {
    Listen(Sound::OnBegin, [this] { HasSoundBegun = true; });
  }
  bool HasSoundBegun = false;
};

}  // namespace

// Called in each frame. Advances the clock that measures how quickly the player taps, and handles all input of the
// window since the last frame.
void Touches::HandleInput() {
  s_time += std::chrono::duration_cast<Time::duration>(std::chrono::duration<float>(Engine::RealFrameTime()));
  // Holding down a button or a slider counts as input. So the time without input starts again from 0.
  if (std::ranges::any_of(s_fingers, &Finger::HoldsButton)) EarlyTaps::NoteInput();
  s_is_in_handle_input = true;  // lets Handle know that these events come from the window, not from a script
  for (const InputEvent& event : Screen::TakeInput()) Handle(event);
  if (s_expects_sound) PlaySoundForClick();  // a button was clicked, and the click has started no sound yet
  s_is_in_handle_input = false;
  // If something new has appeared where the player tapped last, EarlyTaps may ignore his next tap on it.
  EarlyTaps::WatchPlace();
}

// Raises OnUnheardClick if the click has started no sound. A listener can then play the common click sound.
void Touches::PlaySoundForClick() {
  s_expects_sound = false;           // otherwise HandleInput would call this function again in the next frame
  SoundWatch watch;                  // notices the sounds that begin during the next call
  FrameLoop::The().RunStartHooks();  // new components, such as panels, may start a sound
  if (watch.HasSoundBegun) {
    // Makes WasClickHeard return true: a panel that closes in this frame then leaves out its own closing sound.
    s_frame_of_audible_click = ThisFrame();
  } else {
    OnUnheardClick();
  }
}

void Touches::Handle(const InputEvent& event) {
  const ByPlayer until_return;                    // whatever the event triggers counts as done by the player
  s_is_input_from_window = s_is_in_handle_input;  // all other input is simulated by scripts or tests
  switch (event.What) {
    case InputEvent::Kind::Press:
      return Press(event);
    case InputEvent::Kind::Move:
      return Move(event);
    case InputEvent::Kind::Release:
      return Release(event);
    case InputEvent::Kind::Scroll:
      return Scroll(event);
    case InputEvent::Kind::Key:
    case InputEvent::Kind::Text:
    case InputEvent::Kind::Compose:
    case InputEvent::Kind::Leave:  // the window has lost the keyboard focus: see TextInput::TakeKey
      return TakeKey(event);
    case InputEvent::Kind::KeyUp:
      return OnKey(event.Key, /*down=*/false);
    case InputEvent::Kind::Pause:
      return Pause(/*is_paused=*/true);
    case InputEvent::Kind::Resume:
      return Pause(/*is_paused=*/false);
    case InputEvent::Kind::Resize:
      return;
    case InputEvent::Kind::Close:
      return Engine::Quit();
  }
}

void Touches::Pause(bool is_paused) {
  if (s_is_paused == is_paused) return;
  s_is_paused = is_paused;
  Engine::OnPause(is_paused);
}

SceneObject* Touches::Pick(Vec2 pixels) {
  static auto* stage = new Stage(true);
  stage->Collect(Camera::ScreenView(), Screen::Units());
  return stage->FindTouched((pixels - Screen::Pixels() * 0.5f) * Screen::UnitsPerPixel());
}

// Adds a new finger. Reports its press, unless EarlyTaps ignores the tap, usually because the touched object has only
// just appeared.
void Touches::Press(const InputEvent& event) {
  Release(event);  // the window may have lost the last release of this finger
  s_last_place = event.Position;
  SceneObject* object = Pick(event.Position);
  Finger finger = NewFinger(event, object);
  if (s_is_input_from_window) {  // taps that scripts and tests pass to Handle are never too early
    finger.IsTooEarly = EarlyTaps::Ignores(object, event.Position);
    finger.HoldsButton = object && (object->Get<Button>() || object->Get<Slider>());  // counts as input until released
    EarlyTaps::NoteInput();
  }
  s_fingers.push_back(finger);
  if (finger.IsTooEarly) return;
  TextInput* field = TextInput::Typing();
  const bool is_on_field = object && object->Get<TextInput>() == field;
  if (field && !is_on_field) field->StopTyping();  // a touch outside of the text field ends the typing
  ReportPress(finger.Number);
}

// Describes a finger that has just touched `object`, or the world if `object` is null.
Touches::Finger Touches::NewFinger(const InputEvent& event, SceneObject* object) {
  const Vec2 place = event.Position;
  // All places are the same until the finger moves.
  Finger finger{.Number = event.Finger, .Start = place, .Place = place, .DraggedTo = place, .RestingPlace = place};
  if (!object) {
    finger.TouchesWorld = true;
    return finger;
  }
  finger.Object = object;
  finger.TouchedSomething = true;
  finger.Listeners = ListenersOf(*object);
  const bool is_disabled = object->Get<BoxCollider>()->IgnoresTouches;
  // A touch on an object outside of all panels touches the world, unless the object is disabled.
  finger.TouchesWorld = !is_disabled && !object->GetAbove<Panel>();
  return finger;
}

// Returns the components that are notified when a finger touches the object. These are the scroll views around the
// object and, unless the object is disabled, its own active components.
std::vector<Ref<Component>> Touches::ListenersOf(const SceneObject& object) {
  std::vector<Ref<Component>> listeners;
  const bool is_disabled = object.Get<BoxCollider>()->IgnoresTouches;
  for (Component* each : object.All<Component>()) {
    if (!is_disabled && each->IsActive()) listeners.push_back(each);
  }
  for (ScrollView* each : ScrollView::Around(object)) {
    if (&each->Object() != &object) listeners.push_back(each);
  }
  return listeners;
}

// Calls Pressed(true) for all listeners of a finger, unless that was done before. If a listener throws an exception,
// Guard logs it, and the next listeners are still called.
void Touches::ReportPress(int number) {
  Finger* found = Find(number);
  if (!found || found->IsPressReported) return;
  found->IsPressReported = true;
  const Finger finger = *found;  // a copy, as a handler may add or remove fingers
  for (const Ref<Component>& each : finger.Listeners) {
    if (!each || !each->IsActive()) continue;
    ++each->m_fingers;
    each->m_takes_drags = true;  // DeclineDrag and ChooseScrollView may change that
    FrameLoop::Guard(*each, [&] { each->Pressed(true); });
  }
  if (finger.TouchesWorld) OnWorldPress(finger.Object.Get(), /*down=*/true);
}

// Follows a finger. Once it is 8 UI units away from where it went down, its movements are reported as a drag.
void Touches::Move(const InputEvent& event) {
  s_last_place = event.Position;
  Finger* finger = Find(event.Finger);
  if (!finger) return;
  finger->Place = event.Position;
  const bool is_more_than_trembling = Distance(event.Position, finger->RestingPlace) >= DragThreshold;
  if (is_more_than_trembling) {
    finger->RestingPlace = event.Position;
    if (s_is_input_from_window) EarlyTaps::NoteInput();
  }
  const bool is_drag = finger->IsDragging || Distance(event.Position, finger->Start) >= DragThreshold;
  if (!is_drag) return;
  // If the press came too early (see EarlyTaps), it was not reported. Reports it now, because the finger drags.
  ReportPress(event.Finger);
  finger = Find(event.Finger);
  if (!finger) return;                                    // a listener of the press has removed the finger
  const Vec2 moved = event.Position - finger->DraggedTo;  // since the last call of Drag, or since the press
  finger->DraggedTo = event.Position;
  if (moved != Vec2()) Drag(*finger, moved);
}

// Reports the movement of a finger to the components that it presses. If a listener accepts the drag, lifting the
// finger is no click.
void Touches::Drag(const Finger& finger, Vec2 pixels) {
  const Finger dragged = finger;  // a copy, as the functions called below may add or remove fingers
  if (!dragged.IsDragging) ChooseScrollView(dragged, pixels);  // only one of the scroll views may move
  bool is_accepted = dragged.TouchesWorld && OnWorldDrag.HasListeners();
  for (const Ref<Component>& each : dragged.Listeners) {
    const bool is_pressed = each && each->m_fingers > 0;
    if (!is_pressed || !each->m_takes_drags) continue;
    FrameLoop::Guard(*each, [&] { each->Dragged(pixels); });
    // The component's function Dragged, called above, may have destroyed the component. Or it may have called
    // DeclineDrag, because the component ignores drags.
    const bool has_declined = !each || !each->m_takes_drags;
    if (!has_declined) is_accepted = true;
  }
  if (!is_accepted) return;
  if (dragged.TouchesWorld) OnWorldDrag(dragged.Object.Get(), pixels);
  // Without ForgetPlace, EarlyTaps could ignore taps on an object that was dragged to the place of the last tap.
  if (!dragged.IsDragging) EarlyTaps::ForgetPlace();
  if (Finger* still_down = Find(dragged.Number)) still_down->IsDragging = true;
}

// The touched object may lie in several scroll views. The direction of the drag decides which one of them moves.
void Touches::ChooseScrollView(const Finger& finger, Vec2 direction) {
  if (!finger.Object) return;
  const ScrollView* chosen = ScrollView::Around(*finger.Object, direction);
  for (const Ref<Component>& each : finger.Listeners) {
    const bool is_scroll_view = dynamic_cast<ScrollView*>(each.Get()) != nullptr;
    if (is_scroll_view) each->m_takes_drags = each.Get() == chosen;
  }
}

// Removes a lifted finger, and reports the release and possibly a click.
void Touches::Release(const InputEvent& event) {
  const Finger* found = Find(event.Finger);
  if (!found) return;
  const Finger finger = *found;
  Forget(finger.Number);
  s_last_place = event.Position;
  if (s_is_input_from_window) EarlyTaps::Lift();
  if (!finger.IsPressReported) return;  // the press came too early and was ignored

  const bool may_be_click = !finger.IsTooEarly && !finger.IsDragging && Pick(event.Position) == finger.Object.Get();
  const std::vector<Ref<Component>> clickable = ReportRelease(finger);
  // If the touched object was hidden or disabled, there is no click.
  const bool has_lost_target = finger.TouchedSomething && clickable.empty();
  if (may_be_click && !has_lost_target) ReportClick(finger, clickable);
}

// Tells the pressed components that the finger was lifted. Returns those that can be clicked: the components of the
// touched object, but not the scroll views around it.
std::vector<Ref<Component>> Touches::ReportRelease(const Finger& finger) {
  std::vector<Ref<Component>> clickable;
  for (const Ref<Component>& each : finger.Listeners) {
    if (!each || !each->m_fingers) continue;  // the press has ended early, for example because the object was hidden
    --each->m_fingers;
    if (&each->Object() == finger.Object.Get()) clickable.push_back(each);
    FrameLoop::Guard(*each, [&] { each->Pressed(false); });
  }
  if (finger.TouchesWorld) OnWorldPress(finger.Object.Get(), /*down=*/false);
  return clickable;
}

// Reports a click to the pressed components. If the click starts a sound, the common click sound is left out.
void Touches::ReportClick(const Finger& finger, const std::vector<Ref<Component>>& pressed) {
  SoundWatch watch;  // notices the sounds that begin during the calls below
  // OnWorldClick may close the open panels. So it comes before Clicked, which may open a new one.
  if (finger.TouchesWorld) OnWorldClick(finger.Object.Get());
  for (const Ref<Component>& each : pressed) {
    if (each && each->IsActive()) FrameLoop::Guard(*each, [&] { each->Clicked(); });
  }
  if (!watch.HasSoundBegun) return;
  s_expects_sound = false;                 // the click has its own sound, so the common one is not played
  s_frame_of_audible_click = ThisFrame();  // a panel that closes now leaves out its own sound
}

// Handles the mouse wheel: scrolls the list under the mouse or, if nothing there can scroll, calls OnRoll, for example
// to zoom a map.
void Touches::Scroll(const InputEvent& event) {
  const SceneObject* object = Pick(event.Position);
  if (ScrollView* view = object ? ScrollView::Around(*object, {0, 1}) : nullptr) {
    view->Roll(event.Steps);
    EarlyTaps::ForgetPlace();
  } else if (object && object->GetAbove<Panel>()) {
    for (Component* each : object->All<Component>()) each->Call("OnRoll", {.Value = event.Steps, .Text = {}});
  }
}

// If the player is typing in a text field, passes the input to this field. Otherwise raises OnKey if a key has gone
// down.
void Touches::TakeKey(const InputEvent& event) {
  if (event.Key == KeyCode::Back) return TakeBackKey(event.Repeated);
  if (TextInput* field = TextInput::Typing()) {
    field->TakeKey(event);
  } else if (event.What == InputEvent::Kind::Key && !event.Repeated) {
    OnKey(event.Key, /*down=*/true);
  }
}

// The Back key usually closes a panel: see WentBack. But if the player has tapped into a text field, the key only ends
// the typing there.
void Touches::TakeBackKey(bool is_repeated) {
  TextInput* field = TextInput::Typing();
  const bool only_ends_typing = field && field->m_was_touched;
  if (field) field->StopTyping();
  if (only_ends_typing || is_repeated) return;  // is_repeated: the player is still holding down the key
  s_frame_of_back_key = ThisFrame();
  if (s_is_input_from_window) EarlyTaps::NoteInput();
}

Touches::Finger* Touches::Find(int number) {
  const auto found = std::ranges::find(s_fingers, number, &Finger::Number);
  return found == s_fingers.end() ? nullptr : &*found;
}

int Touches::Count() { return static_cast<int>(s_fingers.size()); }

Vec2 Touches::Position(int finger) {
  return finger >= 0 && finger < Count() ? s_fingers[static_cast<std::size_t>(finger)].Place : s_last_place;
}

Vec2 Touches::PositionOn(const SceneObject& object) {
  for (const Finger& each : s_fingers) {
    if (each.Object.Get() == &object) return each.Place;
  }
  return s_last_place;
}

Touches::Time Touches::TimeOfFrames() { return s_time; }
// The number of the frame to which the present input belongs. Input that a script sends between two frames belongs to
// the next frame.
long Touches::ThisFrame() { return Engine::FrameNumber() + (s_is_in_handle_input ? 0 : 1); }
bool Touches::WasClickHeard() { return s_frame_of_audible_click == Engine::FrameNumber(); }
bool Touches::WentBack() { return s_frame_of_back_key == Engine::FrameNumber(); }
bool Touches::IsPaused() { return s_is_paused; }

bool Touches::IsMeantFor(const SceneObject& panel) { return !s_is_input_from_window || !WaitsUntilSeen::Holds(panel); }

void Touches::End(const SceneObject& object) {
  for (Component* each : object.All<Component>()) each->EndPresses();
}

void Touches::Forget(int number) {
  std::erase_if(s_fingers, [&](const Finger& each) { return each.Number == number; });
}

void Touches::Reset() {
  s_fingers.clear();
  EarlyTaps::Reset();
  s_frame_of_back_key = -1;
  s_is_paused = false;
}
