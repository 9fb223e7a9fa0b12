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

// After a drag, the content glides on, slower and slower: in each millisecond, it loses 0.4 % of its speed. Friction is
// this loss in thousandths.
constexpr float Friction = 4;
constexpr float LeastSpeed = 10;           // in units per second; content that glides more slowly is stopped
constexpr float Near = 0.5f;               // the distance from the goal at which GlideBy jumps to it
constexpr float WeightOfLastMove = 0.67f;  // how much the last movement counts in the mean speed of the finger

// Returns the lowest and the highest distance by which the content may be moved along one axis. `way_back` is the
// distance to the position before any scrolling. The content may always return there.
std::pair<float, float> AllowedAlongAxis(float view_start, float view_length, float content_start, float content_length,
                                         float way_back) {
  const float until_ends_meet = view_start + view_length - content_start - content_length;
  const float until_starts_meet = view_start - content_start;
  const bool is_smaller_than_view = until_ends_meet > until_starts_meet;
  if (is_smaller_than_view) return {way_back, way_back};
  return {std::min(until_ends_meet, way_back), std::max(until_starts_meet, way_back)};
}

}  // namespace

// Returns the scroll views that the player can drag with a finger on this object, the innermost first.
std::vector<ScrollView*> ScrollView::Around(const SceneObject& object) {
  std::vector<ScrollView*> views;
  const ScrollHandle* handle = object.Get<ScrollHandle>();
  // A ScrollHandle lies outside the view that it drags, so the search begins at that view.
  const SceneObject* first = handle && handle->View ? &handle->View->Object() : &object;
  for (const SceneObject* each = first; each; each = each->Parent()) {
    ScrollView* view = each->Get<ScrollView>();
    if (view && view->IsActive()) views.push_back(view);
  }
  return views;
}

// Returns the innermost view that can scroll in the direction of the drag or, if there is none, at a right angle to it.
ScrollView* ScrollView::Around(const SceneObject& object, Vec2 direction) {
  const bool is_vertical = std::abs(direction.y) > std::abs(direction.x);
  ScrollView* at_right_angle = nullptr;  // the innermost view that can only scroll at a right angle to the drag
  for (ScrollView* each : Around(object)) {
    const Range range = each->AllowedMoves();
    const bool can_scroll_there = is_vertical ? range.AllowsVertical() : range.AllowsHorizontal();
    if (can_scroll_there) return each;
    const bool can_scroll_at_all = range.AllowsVertical() || range.AllowsHorizontal();
    if (can_scroll_at_all && !at_right_angle) at_right_angle = each;
  }
  return at_right_angle;
}

void ScrollView::Created() {
  Object().GetOrAdd<BoxCollider>();  // for drags that begin between the rows
  if (m_scroll_bar) Listen(m_scroll_bar->OnChange, &ScrollView::FollowScrollBar);
}

// The value of the bar is 0 at the beginning of the content, and 1 at its end.
void ScrollView::FollowScrollBar(float value) {
  if (m_is_syncing_bar) return;
  m_is_syncing_bar = true;
  const Range range = AllowedMoves();
  MoveBy({Lerp(range.High.x, range.Low.x, value), Lerp(range.Low.y, range.High.y, value)});
  m_is_syncing_bar = false;
}

// Shows on the scroll bar which part of the content is visible: 0 for the beginning, 1 for the end.
void ScrollView::UpdateScrollBar() {
  if (!m_scroll_bar || m_is_syncing_bar) return;
  m_is_syncing_bar = true;
  const Range range = AllowedMoves();
  const Vec2 length = range.High - range.Low;
  m_scroll_bar->SetValue(Axis == ScrollAxis::Horizontal ? range.High.x / length.x : -range.Low.y / length.y);
  m_is_syncing_bar = false;
}

Rect ScrollView::Content() const { return Widget::BoundsOf(Object()); }

// Returns only the part of the movement in the direction in which the view scrolls.
Vec2 ScrollView::ScrollablePartOf(Vec2 units) const {
  return {Axis == ScrollAxis::Vertical ? 0 : units.x, Axis == ScrollAxis::Horizontal ? 0 : units.y};
}

// Returns how far the content can be moved from its present position. If StaysInside is set, the content stops at its
// ends. Otherwise, there is no limit.
ScrollView::Range ScrollView::AllowedMoves() const {
  constexpr float Anywhere = std::numeric_limits<float>::max();
  const Panel* panel = Get<Panel>();
  if (!panel) return {};
  if (!StaysInside) return {ScrollablePartOf({-Anywhere, -Anywhere}), ScrollablePartOf({Anywhere, Anywhere})};
  const Rect view = panel->View(), content = Content();
  // Moving the content by ClipOffset undoes all scrolling, because MoveBy subtracts each movement from ClipOffset.
  const Vec2 way_back = panel->ClipOffset;
  const auto [left, right] = AllowedAlongAxis(view.x, view.width, content.x, content.width, way_back.x);
  const auto [down, up] = AllowedAlongAxis(view.y, view.height, content.y, content.height, way_back.y);
  return {ScrollablePartOf({left, down}), ScrollablePartOf({right, up})};
}

// Moves the content within its limits. The clip area is shifted by the opposite distance, so that it stays where it is
// on the screen.
void ScrollView::MoveBy(Vec2 units) {
  Panel* panel = Get<Panel>();
  if (!panel) return;
  const Range range = AllowedMoves();
  const Vec2 way{std::clamp(units.x, range.Low.x, range.High.x), std::clamp(units.y, range.Low.y, range.High.y)};
  Object().Position = Object().Position + Vec3{way.x, way.y, 0};
  panel->ClipOffset = panel->ClipOffset - way;
  UpdateScrollBar();
}

void ScrollView::Roll(float steps) {
  constexpr float UnitsPerStep = 80;
  MoveBy(AllowedMoves().AllowsVertical() ? Vec2{0, -steps * UnitsPerStep} : Vec2{steps * UnitsPerStep, 0});
}

void ScrollView::Reset() {
  Stop();
  if (Panel* panel = Get<Panel>()) {
    Object().Position = Object().Position + Vec3{panel->ClipOffset.x, panel->ClipOffset.y, 0};
    panel->ClipOffset = {};
  }
  UpdateScrollBar();
}

// Sets the distance that the content has to move. Step then moves it, a part in each frame: the greater `strength` is,
// the larger the parts.
void ScrollView::GlideBy(Vec2 units, float strength) {
  const Range range = AllowedMoves();
  m_way_left = {std::clamp(units.x, range.Low.x, range.High.x), std::clamp(units.y, range.Low.y, range.High.y)};
  m_strength = strength;
  m_speed = {};
  m_is_gliding = true;
}

void ScrollView::Stop() {
  m_speed = m_way_left = m_moved = {};
  m_strength = 0;
}

// A touch stops the content. After a drag, the content glides on.
void ScrollView::Pressed(bool pressed) {
  m_is_held = pressed;
  if (pressed) return Stop();
  const bool was_dragged = m_is_dragged;
  m_is_dragged = false;
  if (was_dragged) m_is_gliding = m_glides_after_drag = true;
  Centering* centering = Object().GetBelow<Centering>();
  // A drag, or a touch that has stopped the gliding content, can leave the middle of the view between two children.
  if (m_is_gliding && centering && centering->IsOn()) centering->CenterNearest();
  if (was_dragged) OnDragFinished(Object());
}

// Moves the content with the finger.
void ScrollView::Dragged(Vec2 pixels) {
  const bool is_first_move = !m_is_dragged;
  m_is_dragged = true;
  if (is_first_move) OnDragStarted(Object());
  const Vec2 units = ScrollablePartOf(pixels * Screen::UnitsPerPixel());
  m_moved = m_moved + units;
  MoveBy(units);
}

// Measures how quickly a finger moves the content. Without a finger, lets the content glide.
void ScrollView::Step(float) {
  const float seconds = Engine::RealFrameTime();
  if (m_is_held) {
    if (seconds <= 0) return;
    // After the release, the content glides on with this speed.
    m_speed = Lerp(m_speed, m_moved * (1 / seconds), WeightOfLastMove);
    m_moved = {};
    return;
  }
  if (!m_is_gliding) return;
  // GlideBy sets a goal. Without a goal, the content just glides on after a drag, slower and slower.
  const bool has_goal = m_strength > 0;
  const bool is_at_rest = has_goal ? GlideToGoal(seconds) : GlideOn(seconds);
  if (!is_at_rest) return;
  Stop();
  m_is_gliding = false;
  const bool was_dragged = m_glides_after_drag;
  m_glides_after_drag = false;
  if (was_dragged) OnDragFinished(Object());
  OnRest();
}

// Moves the content a part of the way to the goal of GlideBy. Returns whether it has arrived.
bool ScrollView::GlideToGoal(float seconds) {
  const Vec2 left_afterwards = m_way_left * Spring::Rest(m_strength, seconds);
  const bool arrives = left_afterwards.Length() < Near;
  MoveBy(arrives ? m_way_left : m_way_left - left_afterwards);
  m_way_left = left_afterwards;
  return arrives;
}

// Lets the content glide on after a drag, slowed down by friction. Returns whether it has come to rest.
bool ScrollView::GlideOn(float seconds) {
  const Vec3 before = Object().Position;
  MoveBy(m_speed * seconds);
  m_speed = m_speed * Spring::Rest(Friction, seconds);
  const bool is_at_end = Object().Position == before;
  return is_at_end || m_speed.Length() < LeastSpeed;
}

void ScrollHandle::Created() { Object().GetOrAdd<BoxCollider>(); }

// Returns how far the content has to move to bring the child to the place in the view that `goal` names.
Vec2 Centering::WayTo(const ScrollView& view, const SceneObject& child, Goal goal, const Vec3& offset) {
  const Placement to_world = child.Parent()->WorldPlacement();
  const Vec2 point{child.Position.x + offset.x, child.Position.y + offset.y};
  const Rect area = view.Get<Panel>() ? view.Get<Panel>()->View() : Rect();
  const auto side = static_cast<float>(goal);  // from -1 to 1
  const Vec2 place{area.x + area.width * (1 + side) / 2, area.y + area.height * (1 + side) / 2};
  return place - view.Object().WorldPlacement().ToLocal(to_world(point));
}

// Lets the view glide to bring the child to its goal, such as the middle of the view, and then raises OnEnd.
void Centering::ScrollTo(SceneObject& child, Goal goal, const Vec3& offset) {
  m_centered = &child;
  ScrollView* view = GetAbove<ScrollView>();
  if (!view) {
    After(0, &Centering::Finish);
    return;
  }
  ListenOnce(view->OnRest, &Centering::Finish);
  view->GlideBy(WayTo(*view, child, goal, offset));
}

void Centering::Center(SceneObject& child) { ScrollTo(child, Goal::Middle, {}); }
void Centering::AlignTop(SceneObject& child, const Vec3& offset) { ScrollTo(child, Goal::TopRight, offset); }
void Centering::AlignBottom(SceneObject& child, const Vec3& offset) { ScrollTo(child, Goal::BottomLeft, offset); }

// Centres the visible child that is nearest to the middle of the view.
void Centering::CenterNearest() {
  const ScrollView* view = GetAbove<ScrollView>();
  SceneObject* nearest = nullptr;
  float shortest = std::numeric_limits<float>::max();
  for (SceneObject* child : Object().Children()) {
    if (!view || !child->IsShownSelf()) continue;
    const float way = WayTo(*view, *child, Goal::Middle, /*offset=*/{}).Length();
    if (way < shortest) {
      nearest = child;
      shortest = way;
    }
  }
  if (nearest) Center(*nearest);
}

Rect ScrollView::BuildDefaultLook(std::string_view, const DefaultParts&) {
  const Vec2 size = Look::ListSize;
  const Rect area{-size.x / 2, 60 - size.y, size.x, size.y};  // the upper edge is 60 above the object's origin
  Look::MakeScrollable(Object(), area);
  return area;
}
