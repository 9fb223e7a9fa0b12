#include "platform/ui/touch/Touches.h"

#include <algorithm>
#include <chrono>
#include <string>
#include <utility>

#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/scene/FrameLoop.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Camera.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "platform/ui/widgets/Button.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/ProgressBar.h"
#include "platform/ui/widgets/ScrollView.h"
#include "platform/ui/widgets/TextInput.h"

namespace {

constexpr float DragThreshold = 8, ReachOfOnePlace = 40, ReachOfSlowDoubleTap = 16, ReachOfThumb = 60;  // UI units

// The panel that the object belongs to as a whole: the largest one on the layer of all. Null in the world.
Panel* WindowOf(const SceneObject* object) {
  Panel *window = nullptr, *layer = nullptr;
  while (Panel* each = object ? object->GetAbove<Panel>() : nullptr) {
    window = std::exchange(layer, each);
    object = each->Object().Parent();
  }
  return window ? window : layer;
}

// It can be closed. What hangs in the world, as the price over a house, has no layer around it.
bool IsOnLayer(const Panel* window) {
  const SceneObject* parent = window ? window->Object().Parent() : nullptr;
  return parent && parent->GetAbove<Panel>();
}

std::string WithoutNumbers(std::string text) {
  std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
  return text;
}

// Its name, but for the numbers of rows and records: what is made anew, or moves up in a list, counts as the same.
std::string KindOf(const SceneObject* object) { return object ? WithoutNumbers(object->Name()) : ""; }

// What a player finds at some place, as far as he takes it for another thing.
struct Thing {
  Ref<Panel> Window;
  std::string Kind;
  std::string Offer;         // its terms
  Ref<SceneObject> Offerer;  // as the next row may offer the same

  bool IsNextStepOf(const Thing& other) const {
    return Kind == other.Kind && WithoutNumbers(Offer) == WithoutNumbers(other.Offer);
  }
  // Also when its price has only fallen, as time goes by.
  bool IsStill(const Thing& other) const {
    const bool is_cheaper = std::pair(Offer.size(), Offer) < std::pair(other.Offer.size(), other.Offer);
    return *this == other || (Offerer && Offerer == other.Offerer && IsNextStepOf(other) && is_cheaper);
  }
  bool operator==(const Thing&) const = default;
};

Thing ThingOf(SceneObject* object) {
  const Terms* terms = object ? object->Get<Terms>() : nullptr;
  if (!terms) return {WindowOf(object), KindOf(object)};
  if (terms->IsRepeatable) return {nullptr, KindOf(object), terms->Read()};  // also when its panel is made anew
  return {WindowOf(object), KindOf(object), terms->Read(), object};
}

// Where the player has tapped last.
struct Spot {
  Vec2 Place{-1000, -1000};   // off the screen until then
  Thing There;                // now
  Thing Meant;                // by his last tap
  std::vector<Thing> Agreed;  // what has terms and has heard him here
  Touches::Time Looked, Changed, Heard, Tapped, Lifted;
  bool WasOnLayer = false, HadTerms = false;  // what his last tap meant
  bool HasOpened = false;                     // something, by his last tap
  bool HadRested = false;                     // his hand, when There changed
  Ref<SceneObject> Top;                       // that is There
  long DrawnAnew = -1;                        // the last frame in which that may have come
  Thing Refused;                              // by what is dear, as he came there from elsewhere
  Touches::Time RefusedAt;
  Thing Wanted;  // which he taps on at, though nothing hears him
  Vec2 WantedAt;
  Touches::Time WantedSince;
} spot;

float WayBetween(Vec2 place, Vec2 other) { return (place - other).Length() * Screen::UnitsPerPixel(); }

bool IsAgreed(const Thing& thing, bool is_for_series) {
  return std::ranges::any_of(spot.Agreed, [&thing, is_for_series](const Thing& each) {
    return thing == each || (is_for_series && thing.IsNextStepOf(each));
  });
}

bool HasRead(float rest) {
  const auto now = Touches::Now();
  return now - spot.Changed >= std::chrono::duration<float>(Touches::TimeToLook) &&
         (spot.HadRested || now - spot.Lifted >= std::chrono::duration<float>(rest));
}

void WatchSpot() {
  spot.Looked = Touches::Now();
  spot.Top = Touches::Pick(spot.Place);
  Thing there = ThingOf(spot.Top.Get());
  if (there == spot.There) return;
  const bool is_same = there.IsStill(spot.There);  // and stays read
  if (!is_same || spot.There == spot.Meant || !HasRead(Touches::TimeToRead)) {
    spot.Changed = spot.Looked;
    spot.HadRested =
        (is_same && spot.HadRested) || spot.Looked - spot.Lifted >= std::chrono::duration<float>(Touches::TimeToRead);
  }
  spot.There = std::move(there);
}

bool IsUnread(const Terms& terms) {
  if (spot.There == spot.Meant || HasRead(terms.IsAskedFor ? Touches::TimeToLook : Touches::TimeToRead)) return false;
  const Thing thing = ThingOf(&terms.Object());
  return thing != spot.Meant && !IsAgreed(thing, terms.IsRepeatable);
}

// Who has tapped on at one thing, in one place, while nothing heard him, has seen what is there: it hears him at last.
// Who rests is heard without that.
bool HasSeen(SceneObject* object, Vec2 place) {
  const auto now = Touches::Now();
  Thing thing = ThingOf(object);
  const bool has_rested = now - spot.Lifted >= std::chrono::duration<float>(Touches::TimeToRead);
  const bool taps_on = !has_rested && WayBetween(place, spot.WantedAt) < ReachOfThumb && thing.IsStill(spot.Wanted);
  if (!taps_on) spot.WantedSince = now;
  spot.WantedAt = taps_on ? (spot.WantedAt + place) * 0.5f : place;  // around which his taps scatter
  spot.Wanted = std::move(thing);
  return now - spot.WantedSince >= std::chrono::duration<float>(HandRest::Patience);
}

// Who taps on in one place means what lay there at his first tap. Another thing hears him once a double click is over,
// but what has terms not before he has had the time to read them. In a panel, on a switch, or where that click has
// opened something, the next taps may still belong to it, though not for ever: a dialogue could not be tapped through.
bool IsStray(SceneObject* object, Vec2 place, bool has_seen) {
  constexpr std::chrono::duration<float> LongestSeries(2);
  WatchSpot();
  const auto now = Touches::Now(), tapped = std::exchange(spot.Tapped, now);
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  const Button* button = object ? object->Get<Button>() : nullptr;
  const bool is_switch = button && button->IsSwitch, is_free = !terms || is_switch;
  const Thing thing = ThingOf(object);
  const float way = WayBetween(place, spot.Place);
  const bool is_near = way < ReachOfOnePlace, is_on_layer = IsOnLayer(thing.Window.Get());
  const bool is_in_panel = is_on_layer || spot.WasOnLayer;
  const bool counts_slowly = is_switch || (is_in_panel && is_free);
  const bool may_be_slow = way < ReachOfSlowDoubleTap && (spot.HasOpened || counts_slowly);
  const std::chrono::duration<float> double_tap(may_be_slow ? Touches::SlowDoubleTap : Touches::DoubleTap);
  const bool may_go_on = may_be_slow && is_free && !spot.HadTerms && now - spot.Heard < LongestSeries;
  const auto last = may_go_on ? tapped : spot.Heard;
  const bool was_refused = is_near && terms && thing.IsNextStepOf(spot.Refused);
  // Half a second apart, however unsteady that is.
  const bool insists =
      has_seen || (was_refused && now - spot.RefusedAt >= std::chrono::duration<float>(2 * Touches::DoubleTap));
  if (insists && terms) terms->TakeAsRead();
  // What lies there is deaf as a whole, as no player sees which part of a button would hear him.
  const bool is_unread = terms && !insists && (is_near || spot.Top == object) && IsUnread(*terms);
  if (is_unread || (terms && terms->WaitsForRest())) {
    const bool taps_on = is_near && is_unread;  // where something else lay, which he still means
    if (terms->WaitsForRest() && !taps_on) {
      spot.Refused = thing;
      spot.RefusedAt = now;
    }
    spot.Place = place;  // so that it is dark from now on, if it only lay beside the last one
    spot.There = thing;  // its wait began when what lay at the last place came
    return true;
  }
  if (is_near && spot.There != spot.Meant && thing != spot.Meant && now - last < double_tap) return true;
  const bool is_still_there = is_near || (terms && spot.There == thing);  // on the same large button
  if (!is_still_there) spot.Agreed.clear();
  if (terms && !IsAgreed(thing, terms->IsRepeatable)) spot.Agreed.push_back(thing);
  spot = {place, thing, thing, std::move(spot.Agreed), now, now, now, now, now};
  spot.Top = object;
  if (has_seen) spot.Agreed.clear();           // he has agreed to this once
  if (is_switch || has_seen) spot.Meant = {};  // what it does next is another thing
  spot.WasOnLayer = is_on_layer;
  spot.HadTerms = !is_free;
  return false;
}

// Whether any sound has begun in its life.
struct Ear : Listener {
  Ear() {
    Listen(Sound::OnBegin, [this] { HasHeard = true; });
  }
  bool HasHeard = false;
};

}  // namespace

void Touches::HandleInput() {
  constexpr std::chrono::milliseconds OftenEnough(100);  // as it costs about as much as a step of all that is there
  if (Now() - spot.Looked > OftenEnough) WatchSpot();
  s_rest += Engine::RealFrameTime();
  if (std::ranges::any_of(s_fingers, &Finger::HoldsButton)) {
    s_rest = 0;
    spot.Lifted = Now();
  }
  s_is_in_frame = true;
  for (const InputEvent& event : Screen::TakeInput()) Handle(event);
  if (std::exchange(s_expects_sound, false)) SoundClick();
  s_is_in_frame = false;
}

void Touches::SoundClick() {
  const Ear ear;
  FrameLoop::The().RunStartHooks();
  if (ear.HasHeard) {
    s_heard_frame = ThisFrame();
  } else {
    OnUnheardClick();
  }
}

void Touches::Handle(const InputEvent& event) {
  const ByPlayer handling;
  s_is_by_player = s_is_in_frame;
  switch (event.What) {
    case InputEvent::Kind::Press:
      Press(event);
      break;
    case InputEvent::Kind::Move:
      Move(event);
      break;
    case InputEvent::Kind::Release:
      if (s_is_by_player) spot.Lifted = Now();
      Release(event);
      break;
    case InputEvent::Kind::Scroll:
      Scroll(event);
      break;
    case InputEvent::Kind::Key:
    case InputEvent::Kind::Text:
    case InputEvent::Kind::Compose:
    case InputEvent::Kind::Leave:
      TakeKey(event);
      break;
    case InputEvent::Kind::KeyUp:
      OnKey(event.Key, false);
      break;
    case InputEvent::Kind::Pause:
    case InputEvent::Kind::Resume:
      if (s_is_paused == (event.What == InputEvent::Kind::Pause)) break;
      s_is_paused = !s_is_paused;
      Engine::OnPause(s_is_paused);
      break;
    case InputEvent::Kind::Resize:
      break;
    case InputEvent::Kind::Close:
      Engine::Quit();
      break;
  }
}

SceneObject* Touches::Pick(Vec2 pixels) {
  static auto* stage = new Stage(true);
  stage->Collect(Camera::ScreenView(), Screen::Units());
  return stage->FindTouched((pixels - Screen::Pixels() * 0.5f) * Screen::UnitsPerPixel());
}

void Touches::Press(const InputEvent& event) {
  Release(event);  // one that was never told
  s_last_place = event.Position;
  if (s_is_by_player) s_rest = 0;
  Finger finger{.Number = event.Finger,
                .Start = event.Position,
                .Place = event.Position,
                .Told = event.Position,
                .Resting = event.Position};
  SceneObject* object = Pick(event.Position);
  const bool has_seen = s_is_by_player && HasSeen(object, event.Position);
  const bool may_be_meant = !object || has_seen || IsMeantFor(*object);
  if (!may_be_meant) spot.Refused = {};  // he has gone elsewhere
  finger.IsStray = s_is_by_player && (!may_be_meant || IsStray(object, event.Position, has_seen));
  if (!finger.IsStray && TextInput::Typing() && (!object || object->Get<TextInput>() != TextInput::Typing()))
    TextInput::Typing()->StopTyping();
  if (object) {
    finger.Object = object;
    finger.TouchedSomething = true;
    finger.IsDeaf = object->Get<BoxCollider>()->IgnoresTouches;
    finger.HoldsButton = s_is_by_player && (object->Get<Button>() || object->Get<Slider>());
  }
  if (object && !finger.IsDeaf && may_be_meant) {
    for (Component* each : object->All<Component>()) {
      if (each->IsActive()) finger.Hearing.push_back(each);
    }
  }
  for (ScrollView* each : object ? ScrollView::Around(*object) : std::vector<ScrollView*>()) {
    if (&each->Object() != object) finger.Hearing.push_back(each);
  }
  finger.TouchesWorld = !finger.IsDeaf && (!object || !object->GetAbove<Panel>());
  s_fingers.push_back(finger);
  if (!finger.IsStray) TellPress(finger.Number);
}

void Touches::TellPress(int number) {
  Finger* found = Find(number);
  if (!found || std::exchange(found->IsPressTold, true)) return;
  const Finger finger = *found;  // a handler may end all touches
  for (const Ref<Component>& each : finger.Hearing) {
    if (!each || !each->IsActive()) continue;
    ++each->m_fingers;
    each->m_takes_drags = true;
    FrameLoop::Guard(*each, [&] { each->Pressed(true); });
  }
  if (finger.TouchesWorld) OnWorldPress(finger.Object.Get(), true);
}

void Touches::Move(const InputEvent& event) {
  s_last_place = event.Position;
  Finger* finger = Find(event.Finger);
  if (!finger) return;
  finger->Place = event.Position;
  const float way = WayBetween(event.Position, finger->Start);
  if (WayBetween(event.Position, finger->Resting) >= DragThreshold) {
    finger->Resting = event.Position;
    if (s_is_by_player) s_rest = 0;
  }
  if (!finger->IsDragging && way < DragThreshold) return;
  TellPress(event.Finger);  // a stray one, too: only taps come in pairs
  finger = Find(event.Finger);
  if (!finger) return;
  const Vec2 pixels = event.Position - std::exchange(finger->Told, event.Position);
  if (pixels != Vec2()) Drag(*finger, pixels);
}

void Touches::Drag(Finger& finger, Vec2 pixels) {
  const Finger dragged = finger;  // a handler may end all touches
  if (!dragged.IsDragging && dragged.Object) {
    const ScrollView* moved = ScrollView::Around(*dragged.Object, pixels);
    for (const Ref<Component>& each : dragged.Hearing) {
      if (each && dynamic_cast<ScrollView*>(each.Get())) each->m_takes_drags = each.Get() == moved;
    }
  }
  bool is_taken = dragged.TouchesWorld && OnWorldDrag.HasListeners();
  for (const Ref<Component>& each : dragged.Hearing) {
    if (!each || !each->m_fingers || !each->m_takes_drags) continue;
    FrameLoop::Guard(*each, [&] { each->Dragged(pixels); });
    is_taken |= each && each->m_takes_drags;
  }
  if (is_taken && dragged.TouchesWorld) OnWorldDrag(dragged.Object.Get(), pixels);
  if (is_taken && !dragged.IsDragging) spot = {};  // the player knows what he moves there
  if (Finger* still = Find(dragged.Number)) still->IsDragging |= is_taken;
}

void Touches::Release(const InputEvent& event) {
  const Finger* found = Find(event.Finger);
  if (!found) return;
  const Finger finger = *found;
  std::erase_if(s_fingers, [&](const Finger& each) { return each.Number == finger.Number; });
  s_last_place = event.Position;
  if (s_is_by_player) s_rest = 0;
  if (!finger.IsPressTold) return;

  const bool is_over_it = !finger.IsDragging && Pick(event.Position) == finger.Object.Get();
  std::vector<Ref<Component>> pressed;
  for (const Ref<Component>& each : finger.Hearing) {
    if (!each || !each->m_fingers) continue;
    --each->m_fingers;
    if (&each->Object() == finger.Object.Get()) pressed.push_back(each);
    FrameLoop::Guard(*each, [&] { each->Pressed(false); });
  }
  if (finger.TouchesWorld) OnWorldPress(finger.Object.Get(), false);
  if (!is_over_it || finger.IsStray || (pressed.empty() && finger.TouchedSomething)) return;

  const Ear ear;
  if (finger.TouchesWorld) OnWorldClick(finger.Object.Get());
  for (const Ref<Component>& each : pressed) {
    if (each && each->IsActive()) FrameLoop::Guard(*each, [&] { each->Clicked(); });
  }
  if (!ear.HasHeard) return;
  s_expects_sound = false;
  s_heard_frame = ThisFrame();
}

void Touches::Scroll(const InputEvent& event) {
  const SceneObject* object = Pick(event.Position);
  if (ScrollView* view = object ? ScrollView::Around(*object, {0, 1}) : nullptr) {
    view->Roll(event.Steps);
    spot = {};
  } else if (object && object->GetAbove<Panel>()) {
    for (Component* each : object->All<Component>()) each->Call("OnRoll", {.Value = event.Steps, .Text = {}});
  }
}

void Touches::TakeKey(const InputEvent& event) {
  TextInput* field = TextInput::Typing();
  if (event.Key != KeyCode::Back) {
    if (field) {
      field->TakeKey(event);
    } else if (event.What == InputEvent::Kind::Key && !event.Repeated) {
      OnKey(event.Key, true);
    }
    return;
  }
  const bool leaves_field = field && field->m_was_touched;
  if (field) field->StopTyping();
  if (leaves_field || event.Repeated) return;
  s_back_frame = ThisFrame();
  if (s_is_by_player) s_rest = 0;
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

long Touches::ThisFrame() { return Engine::FrameNumber() + (s_is_in_frame ? 0 : 1); }
bool Touches::WasClickHeard() { return s_heard_frame == Engine::FrameNumber(); }
bool Touches::WentBack() { return s_back_frame == Engine::FrameNumber(); }
bool Touches::IsPaused() { return s_is_paused; }
void Touches::ExpectSecondHalf() { spot.HasOpened = true; }

bool Touches::IsUnread(const Terms& terms, bool is_new) {
  const bool is_uncovered = !spot.There.Kind.empty() && !(spot.Top && spot.Top->IsShown());
  const long frame = Engine::FrameNumber();
  if ((is_new || is_uncovered) && std::exchange(spot.DrawnAnew, frame) != frame) WatchSpot();
  return spot.Top == &terms.Object() && ::IsUnread(terms);
}

void Touches::TakeAsRead(const SceneObject& panel) {
  const WaitsUntilSeen* waiting = spot.Top ? spot.Top->GetAbove<WaitsUntilSeen>() : nullptr;
  if (waiting && &waiting->Object() == &panel) spot.HadRested = true;
}

bool Touches::IsMeantFor(const SceneObject& object) { return !s_is_by_player || !WaitsUntilSeen::Holds(object); }

void Touches::End(const SceneObject& object) {
  for (Component* each : object.All<Component>()) each->EndPresses();
}

void Touches::Forget(int number) {
  std::erase_if(s_fingers, [&](const Finger& each) { return each.Number == number; });
}

void Touches::Reset() {
  s_fingers.clear();
  spot = {};
  s_back_frame = -1;
  s_rest = std::numeric_limits<float>::infinity();
  s_is_paused = false;
}
