#include "platform/ui/touch/Hand.h"

#include <algorithm>
#include <vector>

#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/TextInput.h"

namespace {

// Whether the object has this name. The suffix "(Clone)", which copies have, may be left out.
bool IsCalled(const SceneObject& object, std::string_view name) {
  std::string_view own = object.Name();
  if (own == name) return true;
  while (own.ends_with("(Clone)")) own.remove_suffix(std::string_view("(Clone)").size());
  return own == name;
}

// Whether a path such as "Panel/Button" leads to the object. There may be further objects between the panel and the
// button.
bool IsAt(const SceneObject& object, std::string_view path) {
  const std::size_t slash = path.rfind('/');
  if (!IsCalled(object, slash == path.npos ? path : path.substr(slash + 1))) return false;
  if (slash == path.npos) return true;
  for (const SceneObject* each = object.Parent(); each; each = each->Parent()) {
    if (IsAt(*each, path.substr(0, slash))) return true;
  }
  return false;
}

// Searches the object and all below it, and adds the visible objects to which the path leads.
void FindAll(SceneObject& object, std::string_view path, std::vector<SceneObject*>& found) {
  if (!object.IsShown()) return;
  if (IsAt(object, path)) found.push_back(&object);
  for (SceneObject* each : object.Children()) FindAll(*each, path, found);
}

constexpr const char* NoProblem = "";

// The position at which an object can be touched, or the reason why it cannot.
struct Target {
  std::string Problem;  // the reason why the object cannot be touched, or NoProblem
  Vec2 Pixels;
};

// Describes why a touch at this position misses the object. `touched` is the object that it hits instead, or null.
std::string ProblemAt(Vec2 pixels, const SceneObject& object, const SceneObject* touched) {
  if (touched) return touched->Name() + " lies over " + object.Name();
  const Vec2 screen = Screen::Pixels();
  const bool is_on_screen = Rect{0, 0, screen.x, screen.y}.Contains(pixels);
  return object.Name() + (is_on_screen ? " cannot be touched" : " is off the screen");
}

// Finds a place where a finger can touch the object. Tries several places, because something may cover a part of it.
Target FindTarget(const SceneObject& object) {
  const BoxCollider* collider = object.GetAbove<BoxCollider>();
  if (!collider) return {.Problem = object.Name() + " cannot be touched", .Pixels = {}};
  if (collider->IgnoresTouches) return {.Problem = object.Name() + " is disabled", .Pixels = {}};
  const Rect area = collider->Bounds();
  const Placement place = collider->Object().WorldPlacement();
  std::string problem_in_middle;
  for (float y : {0.5f, 0.1f, 0.9f}) {
    for (float x : {0.5f, 0.1f, 0.9f}) {
      const Vec2 point = place({area.x + area.width * x, area.y + area.height * y});
      const Vec2 pixels = Camera::ToPixels({point.x, point.y, 0});
      const SceneObject* touched = Touches::Pick(pixels);
      if (touched == &collider->Object()) return {.Problem = NoProblem, .Pixels = pixels};
      if (problem_in_middle.empty()) problem_in_middle = ProblemAt(pixels, object, touched);
    }
  }
  return {.Problem = problem_in_middle, .Pixels = {}};
}

// Finds a place to touch on the first visible object with this name that can be touched.
Target FindTarget(std::string_view name) {
  std::vector<SceneObject*> found;
  FindAll(Engine::Root(), name, found);
  std::string problem = "there is no " + std::string(name);
  for (const SceneObject* each : found) {
    const Target target = FindTarget(*each);
    if (target.Problem.empty()) return target;
    if (each == found.front()) problem = target.Problem;
  }
  return {.Problem = problem, .Pixels = {}};
}

void SendTouch(InputEvent::Kind what, Vec2 pixels) { Touches::Handle({.What = what, .Position = pixels}); }

}  // namespace

SceneObject* Hand::Find(std::string_view name) {
  std::vector<SceneObject*> found;
  FindAll(Engine::Root(), name, found);
  return found.empty() ? nullptr : found.front();
}

std::string Hand::Read(const SceneObject& object) {
  if (const TextInput* field = object.Get<TextInput>()) return field->ShownText();
  const Label* label = object.GetBelow<Label>();
  return label ? label->Letters() : "";
}

std::string Hand::Read(std::string_view name) {
  const SceneObject* object = Find(name);
  return object ? Read(*object) : "";
}

std::string Hand::Press(std::string_view name) {
  const Target target = FindTarget(name);
  if (target.Problem.empty()) SendTouch(InputEvent::Kind::Press, target.Pixels);
  return target.Problem;
}

std::string Hand::Release(std::string_view name) {
  if (Touches::Count() == 0) return "no finger is down";
  const Target target = FindTarget(name);
  const Vec2 place = target.Problem.empty() ? target.Pixels : Touches::Position();
  SendTouch(InputEvent::Kind::Move, place);
  SendTouch(InputEvent::Kind::Release, place);
  return NoProblem;
}

std::string Hand::Click(std::string_view name) {
  const Target target = FindTarget(name);
  if (!target.Problem.empty()) return target.Problem;
  SendTouch(InputEvent::Kind::Press, target.Pixels);
  SendTouch(InputEvent::Kind::Release, target.Pixels);
  return NoProblem;
}

std::string Hand::Touch(std::string_view name) {
  const SceneObject* object = Find(name);
  if (!object) return "there is no " + std::string(name);
  const Vec2 pixels = Camera::ToPixels(object->WorldPosition()), screen = Screen::Pixels();
  if (!Rect{0, 0, screen.x, screen.y}.Contains(pixels)) return object->Name() + " is off the screen";
  SendTouch(InputEvent::Kind::Press, pixels);
  SendTouch(InputEvent::Kind::Release, pixels);
  return NoProblem;
}

// Drags the object with a finger that moves in small steps, as a real one does.
std::string Hand::Drag(std::string_view name, Vec2 units) {
  constexpr int Steps = 8;
  const Target target = FindTarget(name);
  if (!target.Problem.empty()) return target.Problem;
  const Vec2 distance = units * (1 / Screen::UnitsPerPixel());  // in pixels
  SendTouch(InputEvent::Kind::Press, target.Pixels);
  for (int i = 1; i <= Steps; ++i) {
    SendTouch(InputEvent::Kind::Move, target.Pixels + distance * (static_cast<float>(i) / Steps));
  }
  SendTouch(InputEvent::Kind::Release, target.Pixels + distance);
  return NoProblem;
}

std::string Hand::Roll(std::string_view name, float steps) {
  const Target target = FindTarget(name);
  if (!target.Problem.empty()) return target.Problem;
  Touches::Handle({.What = InputEvent::Kind::Scroll, .Position = target.Pixels, .Steps = steps});
  return NoProblem;
}

// Keeps one finger on the object, and moves a second finger away, or closer if `units` is negative.
std::string Hand::Pinch(std::string_view name, float units) {
  constexpr int Steps = 16;
  constexpr float Nearest = 40;  // the shortest distance between the fingers, in pixels
  const Target target = FindTarget(name);
  if (!target.Problem.empty()) return target.Problem;
  const float change = units / Screen::UnitsPerPixel();  // how much the distance between the fingers changes, in pixels
  const float first_distance = change < 0 ? Nearest - change : Nearest;
  const auto send_second_finger = [&](InputEvent::Kind what, int step) {
    const float distance = first_distance + change * static_cast<float>(step) / Steps;
    Touches::Handle({.What = what, .Finger = 1, .Position = target.Pixels + Vec2{distance, 0}});
  };
  SendTouch(InputEvent::Kind::Press, target.Pixels);
  send_second_finger(InputEvent::Kind::Press, 0);
  for (int i = 1; i <= Steps; ++i) send_second_finger(InputEvent::Kind::Move, i);
  send_second_finger(InputEvent::Kind::Release, Steps);
  SendTouch(InputEvent::Kind::Release, target.Pixels);
  return NoProblem;
}

// Taps on the text field, selects the old text and types the new one. Returns "" on success, or else the problem.
std::string Hand::Type(std::string_view name, std::string_view text) {
  const std::string problem = Click(name);
  if (!problem.empty()) return problem;
  TextInput* field = TextInput::Typing();
  if (!field) return std::string(name) + " takes no text";
  field->Select(0, field->Value().size());
  if (text.empty()) {
    Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Delete});
  } else {
    Touches::Handle({.What = InputEvent::Kind::Text, .Text = std::string(text)});
  }
  return NoProblem;
}

void Hand::Back() { Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Back}); }

bool Hand::Reads(std::string_view name, std::string_view text) {
  std::vector<SceneObject*> found;
  FindAll(Engine::Root(), name, found);
  return std::ranges::any_of(found, [text](const SceneObject* each) { return Read(*each) == text; });
}
