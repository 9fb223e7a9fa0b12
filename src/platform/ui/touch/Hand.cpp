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

bool IsCalled(const SceneObject& object, std::string_view name) {
  std::string_view own = object.Name();
  if (own == name) return true;
  while (own.ends_with("(Clone)")) own.remove_suffix(std::string_view("(Clone)").size());
  return own == name;
}

bool IsAt(const SceneObject& object, std::string_view path) {
  const std::size_t slash = path.rfind('/');
  if (!IsCalled(object, slash == path.npos ? path : path.substr(slash + 1))) return false;
  if (slash == path.npos) return true;
  for (const SceneObject* each = object.Parent(); each; each = each->Parent()) {
    if (IsAt(*each, path.substr(0, slash))) return true;
  }
  return false;
}

void FindAll(SceneObject& object, std::string_view path, std::vector<SceneObject*>& found) {
  if (!object.IsShown()) return;
  if (IsAt(object, path)) found.push_back(&object);
  for (SceneObject* each : object.Children()) FindAll(*each, path, found);
}

struct Target {
  std::string Problem;  // the reason why nothing can be touched, or ""
  Vec2 Pixels;
};

// Finds a place where a finger would touch the object, or the object above it that is pressed in its place. Tries the
// middle first, then eight places near the edges, as a part may be covered.
Target Reach(const SceneObject& object) {
  const BoxCollider* collider = object.GetAbove<BoxCollider>();
  if (!collider) return {object.Name() + " cannot be touched", {}};
  if (collider->IgnoresTouches) return {object.Name() + " is disabled", {}};
  const Rect area = collider->Bounds();
  const Placement place = collider->Object().WorldPlacement();
  const Vec2 screen = Screen::Pixels();
  std::string problem;
  for (float y : {0.5f, 0.1f, 0.9f}) {
    for (float x : {0.5f, 0.1f, 0.9f}) {
      const Vec2 point = place({area.x + area.width * x, area.y + area.height * y});
      const Vec2 pixels = Camera::ToPixels({point.x, point.y, 0});
      const SceneObject* touched = Touches::Pick(pixels);
      if (touched == &collider->Object()) return {"", pixels};
      if (!problem.empty()) continue;
      problem = touched                                           ? touched->Name() + " lies over " + object.Name()
                : Rect{0, 0, screen.x, screen.y}.Contains(pixels) ? object.Name() + " cannot be touched"
                                                                  : object.Name() + " is off the screen";
    }
  }
  return {problem, {}};
}

// Of all visible objects of that name, takes the first that can be touched.
Target Reach(std::string_view name) {
  std::vector<SceneObject*> found;
  FindAll(Engine::Root(), name, found);
  Target first{"there is no " + std::string(name), {}};
  for (const SceneObject* each : found) {
    const Target target = Reach(*each);
    if (target.Problem.empty()) return target;
    if (each == found.front()) first = target;
  }
  return first;
}

void Move(InputEvent::Kind what, Vec2 pixels) { Touches::Handle({.What = what, .Position = pixels}); }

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
  const Target target = Reach(name);
  if (target.Problem.empty()) Move(InputEvent::Kind::Press, target.Pixels);
  return target.Problem;
}

std::string Hand::Release(std::string_view name) {
  if (Touches::Count() == 0) return "no finger is down";
  const Target target = Reach(name);
  const Vec2 place = target.Problem.empty() ? target.Pixels : Touches::Position();
  Move(InputEvent::Kind::Move, place);
  Move(InputEvent::Kind::Release, place);
  return "";
}

std::string Hand::Click(std::string_view name) {
  const Target target = Reach(name);
  if (!target.Problem.empty()) return target.Problem;
  Move(InputEvent::Kind::Press, target.Pixels);
  Move(InputEvent::Kind::Release, target.Pixels);
  return "";
}

std::string Hand::Touch(std::string_view name) {
  const SceneObject* object = Find(name);
  if (!object) return "there is no " + std::string(name);
  const Vec2 pixels = Camera::ToPixels(object->WorldPosition()), screen = Screen::Pixels();
  if (!Rect{0, 0, screen.x, screen.y}.Contains(pixels)) return object->Name() + " is off the screen";
  Move(InputEvent::Kind::Press, pixels);
  Move(InputEvent::Kind::Release, pixels);
  return "";
}

std::string Hand::Drag(std::string_view name, Vec2 units) {
  constexpr int Steps = 8;
  const Target target = Reach(name);
  if (!target.Problem.empty()) return target.Problem;
  const Vec2 pixels = units * (1 / Screen::UnitsPerPixel());
  Move(InputEvent::Kind::Press, target.Pixels);
  for (int i = 1; i <= Steps; ++i) {
    Move(InputEvent::Kind::Move, target.Pixels + pixels * (static_cast<float>(i) / Steps));
  }
  Move(InputEvent::Kind::Release, target.Pixels + pixels);
  return "";
}

std::string Hand::Roll(std::string_view name, float steps) {
  const Target target = Reach(name);
  if (!target.Problem.empty()) return target.Problem;
  Touches::Handle({.What = InputEvent::Kind::Scroll, .Position = target.Pixels, .Steps = steps});
  return "";
}

std::string Hand::Pinch(std::string_view name, float units) {
  constexpr int Steps = 16;
  constexpr float Nearest = 40;  // pixels between the fingers
  const Target target = Reach(name);
  if (!target.Problem.empty()) return target.Problem;
  const float way = units / Screen::UnitsPerPixel();
  const auto second_finger = [&](InputEvent::Kind what, int step) {
    const float apart = Nearest + std::max(-way, 0.0f) + way * static_cast<float>(step) / Steps;
    Touches::Handle({.What = what, .Finger = 1, .Position = target.Pixels + Vec2{apart, 0}});
  };
  Move(InputEvent::Kind::Press, target.Pixels);
  second_finger(InputEvent::Kind::Press, 0);
  for (int i = 1; i <= Steps; ++i) second_finger(InputEvent::Kind::Move, i);
  second_finger(InputEvent::Kind::Release, Steps);
  Move(InputEvent::Kind::Release, target.Pixels);
  return "";
}

std::string Hand::Type(std::string_view name, std::string_view text) {
  if (std::string problem = Click(name); !problem.empty()) return problem;
  TextInput* field = TextInput::Typing();
  if (!field) return std::string(name) + " takes no text";
  field->Select(0, field->Value().size());
  if (text.empty()) {
    Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Delete});
  } else {
    Touches::Handle({.What = InputEvent::Kind::Text, .Text = std::string(text)});
  }
  return "";
}

void Hand::Back() { Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Back}); }

bool Hand::Reads(std::string_view name, std::string_view text) {
  std::vector<SceneObject*> found;
  FindAll(Engine::Root(), name, found);
  return std::ranges::any_of(found, [text](const SceneObject* each) { return Read(*each) == text; });
}
