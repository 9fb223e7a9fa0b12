#include "platform/ui/Stage.h"

#include <algorithm>
#include <utility>

#include "platform/base/Number.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/scene/FrameLoop.h"
#include "platform/ui/Camera.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/Sprite.h"

namespace {

// The draw orders of panels are four apart, so that figures can be drawn between two panels.
constexpr int FirstPanelOrder = Drawable::FirstDrawOrder + 1, OrdersPerPanel = 4;
constexpr double NearnessPerUnit = 10'000;  // distances are cut off after four decimals before they are compared

// The index of the whole view in m_clips, the list of clip areas. Items that are not in a clipping panel have this
// index.
constexpr std::size_t WholeView = 0;

// A rectangle of this size around (0, 0).
Rect Centered(Vec2 size) { return {-size.x / 2, -size.y / 2, size.x, size.y}; }

Canvas& Frame() {
  static auto* canvas = new Canvas;
  return *canvas;
}

}  // namespace

void Stage::Add(const Drawable& drawable) { m_items.push_back({.What = &drawable}); }

// Adds a panel to the stage, with its clip area if it has one.
void Stage::Enter(const Panel& panel) {
  constexpr double JustAbove = 0.25;  // small, because the rank of another panel may be only 0.5 higher
  ShownPanel entered{&panel, panel.m_depth, panel.m_rank};
  const auto outer = std::ranges::find(m_panels, m_panel, &ShownPanel::What);
  const bool is_within_panel = outer != m_panels.end();
  // A panel always covers the panel that contains it. If its own depth is too low for that, it gets the depth of the
  // outer panel. Of panels with equal depths, the one with the highest rank is on top.
  if (is_within_panel && entered.Depth <= outer->Depth) {
    entered.Depth = outer->Depth;
    entered.Rank = std::max(entered.Rank, outer->Rank + JustAbove);
  }
  m_panels.push_back(entered);
  m_panel = &panel;
  if (!panel.IsClipping()) return;
  m_clips.push_back(Intersection(m_clips[m_clip_index], Place.Around(panel.View())));
  m_clip_index = m_clips.size() - 1;
}

// Walks through the whole scene, and lists the visible items in the order of drawing.
void Stage::Collect(const Placement& view, Vec2 size) {
  m_items.clear();
  m_order.clear();
  m_panels.clear();
  m_clips.assign(1, Centered(size));
  // Walk starts at the root of the scene with these values.
  Place = view;
  Look = {};
  AlphaBelow = 1;
  m_is_dark = false;
  m_panel = nullptr;
  m_clip_index = WholeView;
  m_z = 0;
  Walk(Engine::Root());
  PutInOrder();
}

// Adds everything that the components of the object draw, except for items that are out of sight. It is inlined for
// speed, because it runs for many objects in each frame.
[[gnu::always_inline]] inline void Stage::AddItemsOf(const SceneObject& object) {
  const std::size_t first = m_items.size();
  for (const auto& each : object.m_components) {
    if (each->IsActive()) FrameLoop::Guard(*each, [&] { each->AddToStage(*this); });
  }
  // Each component can change Place and Look for the whole object. Therefore, the items get these values only now.
  std::size_t end = first;
  for (std::size_t i = first; i < m_items.size(); ++i) {
    const Item item{m_items[i].What, Place, Look, m_panel, m_clip_index, m_z};
    if (!IsSeen(item)) continue;
    m_items[end] = item;
    ++end;
  }
  m_items.resize(end);
}

// Collects everything that the object and its descendants draw. Place and Look describe the object that is being
// visited.
void Stage::Walk(const SceneObject& object) {
  if (!object.m_shown) return;
  const Placement old_place = Place;
  const Paint old_look = Look;
  const bool was_dark = m_is_dark;
  const double old_distance = m_z;
  const Panel* const old_panel = m_panel;
  const std::size_t old_clip = m_clip_index;

  Place = Place * object.LocalPlacement();
  m_z += object.Position.z;
  AddItemsOf(object);  // may also change m_is_dark, m_panel and m_clip_index

  // A component may have set AlphaBelow, an additional opacity for the children only.
  Look.Multiply.a *= AlphaBelow;
  AlphaBelow = 1;
  // An object with an opacity of 0 can still be touched.
  const bool needs_children = m_is_for_touches || Look.Multiply.a > 0;
  if (needs_children) {
    for (const auto& child : object.m_children) Walk(*child);
  }

  Place = old_place;
  Look = old_look;
  m_is_dark = was_dark;
  m_z = old_distance;
  m_panel = old_panel;
  m_clip_index = old_clip;
}

// Darkens the object and its descendants, if they are not grey or dark already.
void Stage::Darken() {
  constexpr float Light = 0.5f;
  if (Look.Grey || m_is_dark) return;
  m_is_dark = true;
  Color& colors = Look.Multiply;
  colors = {colors.r * Light, colors.g * Light, colors.b * Light, colors.a};
}

bool Stage::IsNearScreen() const {
  constexpr float Reach = 600;  // how far a figure is assumed to reach from its position, in UI units
  return Rect{Place.Origin.x - Reach, Place.Origin.y - Reach, 2 * Reach, 2 * Reach}.Touches(m_clips.front());
}

// Whether any part of the item can be seen or, if m_is_for_touches is set, touched.
bool Stage::IsSeen(const Item& item) const {
  if (!m_is_for_touches && item.Look.Multiply.a <= 0) return false;
  return item.Place.Around(item.What->Bounds()).Touches(m_clips[item.Clip]);
}

// Sorts the panels, so that the last one is on top, and gives each its place in the order of drawing.
void Stage::NumberPanels() {
  std::ranges::sort(m_panels, [](const ShownPanel& a, const ShownPanel& b) {
    return a.Depth != b.Depth ? a.Depth < b.Depth : a.Rank < b.Rank;
  });
  int draw_order = FirstPanelOrder;
  for (const ShownPanel& each : m_panels) {
    each.What->m_draw_order = draw_order;
    draw_order += OrdersPerPanel;
  }
}

// Sorts the items for drawing: by DrawOrder, then by distance, Depth and DrawNumber. See Drawable.h.
void Stage::PutInOrder() {
  NumberPanels();
  for (std::size_t i = 0; i < m_items.size(); ++i) {
    const Item& item = m_items[i];
    const int order = item.What->DrawOrder(/*panel=*/item.In);
    // Widgets in a panel have the panel's DrawOrder, and are not sorted by distance.
    const bool is_widget_of_panel = item.In && order == item.In->DrawOrder();
    const int nearness = is_widget_of_panel ? 0 : ToInt(item.Distance * -NearnessPerUnit);
    m_order.push_back({order, nearness, item.What->Depth(), item.What->DrawNumber(), i});
  }
  if (!std::ranges::is_sorted(m_order)) std::ranges::sort(m_order);
}

// Draws the items in their order, and changes the clip area where it differs from that of the last item.
void Stage::DrawOn(Canvas& canvas, Content content) const {
  std::size_t present_clip = WholeView;
  for (const Rank& rank : m_order) {
    const Item& item = m_items[rank.Item];
    if (item.In && content == Content::WithoutPanels) continue;  // the item is in a panel
    if (item.Clip != present_clip) {
      if (present_clip != WholeView) canvas.PopClip();
      if (item.Clip != WholeView) canvas.PushClip(m_clips[item.Clip]);
      present_clip = item.Clip;
    }
    // If an item throws an exception, Guard logs it, and the others are still drawn.
    FrameLoop::Guard(*item.What, [&] { item.What->Draw(canvas, item.Place, item.Look); });
  }
  if (present_clip != WholeView) canvas.PopClip();
}

// For a camera that does not draw on the screen: draws what it sees into the picture Camera::Into.
void Stage::DrawInto(const Camera& camera) {
  static auto* stage = new Stage(/*is_for_touches=*/false);  // lists what is drawn; reused to save memory allocations
  Picture picture = camera.Into->Picture();
  const Vec2 size = picture.Size();
  const bool is_empty = !(size.x > 0 && size.y > 0);
  if (is_empty) return;
  stage->Collect(camera.View(size.y), size);
  Canvas canvas(size);
  stage->DrawOn(canvas, Content::WithoutPanels);
  canvas.DrawRect(Centered(size), /*place=*/{}, camera.Tint);  // tints the whole picture
  picture.Redraw(canvas);
}

// Draws the screen. Some cameras draw what they see into a picture instead (Camera::Into). They come first, because
// the screen may show these pictures.
void Stage::Draw() {
  static auto* stage = new Stage(/*is_for_touches=*/false);  // lists what is drawn; reused to save memory allocations
  for (const Camera* each : Camera::Shown()) {
    if (each->Into) DrawInto(*each);
  }
  Canvas& canvas = Frame();
  canvas.Clear();
  const Vec2 size = Screen::Units();
  stage->Collect(Camera::ScreenView(), size);
  stage->DrawOn(canvas, Content::All);
  const Camera* camera = Camera::Main();
  const bool is_tinted = camera && camera->Tint.a > 0;
  if (is_tinted) canvas.DrawRect(Centered(size), /*place=*/{}, camera->Tint);
  Screen::Show(canvas);
}

const Canvas& Stage::LastFrame() { return Frame(); }

// Returns the object of the frontmost collider that contains the point, or null if there is none. Leaves out colliders
// that are clipped at this point.
SceneObject* Stage::FindTouched(Vec2 point) const {
  for (auto rank = m_order.rbegin(); rank != m_order.rend(); ++rank) {
    const Item& item = m_items[rank->Item];
    const bool is_scaled_to_nothing = item.Place.Right.x * item.Place.Up.y == item.Place.Right.y * item.Place.Up.x;
    if (is_scaled_to_nothing || !m_clips[item.Clip].Contains(point)) continue;
    if (item.What->Bounds().Contains(item.Place.ToLocal(point))) return &item.What->Object();
  }
  return nullptr;
}
