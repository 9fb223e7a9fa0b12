#include "platform/ui/widgets/ScrollView.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/ui/motion/Spring.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/widgets/Look.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/ProgressBar.h"
#include "platform/ui/widgets/Widget.h"

COMPONENT(ScrollView)
COMPONENT(ScrollHandle)
COMPONENT(Centering)

namespace {

constexpr float Slowing = 4;   // strength of what stops a released view
constexpr float Slowest = 10;  // units a second
constexpr float Near = 0.5f;
constexpr float FingerPart = 0.67f;  // of the latest movement in the speed

}  // namespace

std::vector<ScrollView*> ScrollView::Around(const SceneObject& object) {
  std::vector<ScrollView*> views;
  const ScrollHandle* handle = object.Get<ScrollHandle>();
  for (const SceneObject* each = handle && handle->View ? &handle->View->Object() : &object; each;
       each = each->Parent()) {
    ScrollView* view = each->Get<ScrollView>();
    if (view && view->IsActive()) views.push_back(view);
  }
  return views;
}

ScrollView* ScrollView::Around(const SceneObject& object, Vec2 way) {
  const bool is_upright = std::abs(way.y) > std::abs(way.x);
  ScrollView* other = nullptr;  // that cannot move quite that way
  for (ScrollView* each : Around(object)) {
    const Range range = each->Allowed();
    if (is_upright ? range.IsUpright() : range.IsLevel()) return each;
    if (!other && (range.IsUpright() || range.IsLevel())) other = each;
  }
  return other;
}

void ScrollView::Created() {
  Object().GetOrAdd<BoxCollider>();  // the ground between its rows
  if (m_scroll_bar) Listen(m_scroll_bar->OnChange, &ScrollView::FollowScrollBar);
}

// The bar is 0 at the beginning.
void ScrollView::FollowScrollBar(float value) {
  if (std::exchange(m_follows_bar, true)) return;
  const Range range = Allowed();
  MoveBy({Lerp(range.High.x, range.Low.x, value), Lerp(range.Low.y, range.High.y, value)});
  m_follows_bar = false;
}

void ScrollView::UpdateScrollBar() {
  if (!m_scroll_bar || std::exchange(m_follows_bar, true)) return;
  const Range range = Allowed();
  const Vec2 whole = range.High - range.Low;
  m_scroll_bar->SetValue(Axis == ScrollAxis::Horizontal ? range.High.x / whole.x : -range.Low.y / whole.y);
  m_follows_bar = false;
}

Rect ScrollView::Content() const { return Widget::BoundsOf(Object()); }

Vec2 ScrollView::Along(Vec2 units) const {
  return {Axis == ScrollAxis::Vertical ? 0 : units.x, Axis == ScrollAxis::Horizontal ? 0 : units.y};
}

// The beginning is always allowed, also where it leaves a margin around the content.
ScrollView::Range ScrollView::Allowed() const {
  constexpr float Anywhere = std::numeric_limits<float>::max();
  const Panel* panel = Get<Panel>();
  if (!panel) return {};
  if (!StaysInside) return {Along({-Anywhere, -Anywhere}), Along({Anywhere, Anywhere})};
  const Rect view = panel->View(), content = Content();
  const auto range = [](float low, float high, float start) {
    return low > high ? std::pair(start, start) : std::pair(std::min(low, start), std::max(high, start));
  };
  const auto [left, right] =
      range(view.x + view.width - content.x - content.width, view.x - content.x, panel->ClipOffset.x);
  const auto [down, up] =
      range(view.y + view.height - content.y - content.height, view.y - content.y, panel->ClipOffset.y);
  return {Along({left, down}), Along({right, up})};
}

void ScrollView::MoveBy(Vec2 units) {
  Panel* panel = Get<Panel>();
  if (!panel) return;
  const Range range = Allowed();
  const Vec2 way{std::clamp(units.x, range.Low.x, range.High.x), std::clamp(units.y, range.Low.y, range.High.y)};
  Object().Position = Object().Position + Vec3{way.x, way.y, 0};
  panel->ClipOffset = panel->ClipOffset - way;
  UpdateScrollBar();
}

void ScrollView::Roll(float steps) {
  constexpr float Step = 80;
  MoveBy(Allowed().IsUpright() ? Vec2{0, -steps * Step} : Vec2{steps * Step, 0});
}

void ScrollView::Reset() {
  Stop();
  if (Panel* panel = Get<Panel>()) {
    Object().Position = Object().Position + Vec3{panel->ClipOffset.x, panel->ClipOffset.y, 0};
    panel->ClipOffset = {};
  }
  UpdateScrollBar();
}

void ScrollView::GlideBy(Vec2 units, float strength) {
  const Range range = Allowed();
  m_rest = {std::clamp(units.x, range.Low.x, range.High.x), std::clamp(units.y, range.Low.y, range.High.y)};
  m_strength = strength;
  m_speed = {};
  m_is_moving = true;
}

void ScrollView::Stop() {
  m_speed = m_rest = m_moved = {};
  m_strength = 0;
}

void ScrollView::Pressed(bool pressed) {
  m_is_held = pressed;
  if (pressed) return Stop();
  const bool was_dragged = std::exchange(m_is_dragged, false);
  m_was_dragged |= was_dragged;
  m_is_moving |= was_dragged;
  Centering* centering = Object().GetBelow<Centering>();
  if (m_is_moving && centering && centering->IsOn()) centering->CenterNearest();
  if (was_dragged) OnDragFinished(Object());
}

void ScrollView::Dragged(Vec2 pixels) {
  if (!std::exchange(m_is_dragged, true)) OnDragStarted(Object());
  const Vec2 units = Along(pixels * Screen::UnitsPerPixel());
  m_moved = m_moved + units;
  MoveBy(units);
}

void ScrollView::Step(float) {
  const float seconds = Engine::RealFrameTime();
  if (m_is_held) {
    if (seconds > 0) m_speed = Lerp(m_speed, std::exchange(m_moved, {}) * (1 / seconds), FingerPart);
    return;
  }
  if (!m_is_moving) return;
  const Vec3 before = Object().Position;
  if (m_strength > 0) {
    const Vec2 rest = m_rest * Spring::Rest(m_strength, seconds);
    const bool arrives = rest.Length() < Near;
    MoveBy(arrives ? m_rest : m_rest - rest);
    m_rest = arrives ? Vec2() : rest;
    if (!arrives) return;
  } else {
    MoveBy(m_speed * seconds);
    m_speed = m_speed * Spring::Rest(Slowing, seconds);
    if (m_speed.Length() >= Slowest && Object().Position != before) return;
  }
  Stop();
  m_is_moving = false;
  if (std::exchange(m_was_dragged, false)) OnDragFinished(Object());
  OnRest();
}

void ScrollHandle::Created() { Object().GetOrAdd<BoxCollider>(); }

Vec2 Centering::WayTo(const ScrollView& view, const SceneObject& child, float edge, const Vec3& offset) const {
  const Placement to_child = child.Parent()->WorldPlacement();
  const Vec2 point{child.Position.x + offset.x, child.Position.y + offset.y};
  const Rect area = view.Get<Panel>() ? view.Get<Panel>()->View() : Rect();
  const Vec2 place{area.x + area.width * (1 + edge) / 2, area.y + area.height * (1 + edge) / 2};
  return place - view.Object().WorldPlacement().ToLocal(to_child(point));
}

void Centering::Bring(SceneObject& child, float edge, const Vec3& offset) {
  m_centered = &child;
  ScrollView* view = GetAbove<ScrollView>();
  if (!view) {
    After(0, &Centering::Finish);
    return;
  }
  ListenOnce(view->OnRest, &Centering::Finish);
  view->GlideBy(WayTo(*view, child, edge, offset));
}

void Centering::Center(SceneObject& child) { Bring(child, 0, {}); }
void Centering::AlignTop(SceneObject& child, const Vec3& offset) { Bring(child, 1, offset); }
void Centering::AlignBottom(SceneObject& child, const Vec3& offset) { Bring(child, -1, offset); }

void Centering::CenterNearest() {
  const ScrollView* view = GetAbove<ScrollView>();
  SceneObject* nearest = nullptr;
  float shortest = std::numeric_limits<float>::max();
  for (SceneObject* child : Object().Children()) {
    const float way = view && child->IsShownSelf() ? WayTo(*view, *child, 0, {}).Length() : shortest;
    if (way < shortest) nearest = child, shortest = way;
  }
  if (nearest) Center(*nearest);
}

// Its rows may be set to the right or down from the object's place.
Rect ScrollView::BuildDefaultLook(std::string_view, const DefaultParts&) {
  const Vec2 size = Look::ListSize;
  const Rect area{-size.x / 2, 60 - size.y, size.x, size.y};
  Look::MakeList(Object(), area);
  return area;
}
