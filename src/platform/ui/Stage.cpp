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

// Each panel gets four numbers in the order of drawing: one for its widgets, and three that are free for figures above
// it.
constexpr int FirstPanelOrder = Drawable::FirstDrawOrder + 1, OrdersPerPanel = 4;
constexpr double NearnessPerUnit = 10'000;  // distances are compared in whole ten-thousandths of a unit

Canvas& Frame() {
  static auto* canvas = new Canvas;
  return *canvas;
}

}  // namespace

void Stage::Add(const Drawable& drawable) { m_items.push_back({.What = &drawable}); }

// Called for each shown panel. From then on, the drawables on its object and below it belong to the panel, and are
// limited to its clip area if it has one.
void Stage::Enter(const Panel& panel) {
  ShownPanel entered{&panel, panel.m_depth, panel.m_rank};
  const auto outer = std::ranges::find(m_panels, m_panel, &ShownPanel::What);
  // A panel always covers the panel around it. If its own depth is not higher, it gets the same depth as the outer
  // panel, and a rank that is higher by at least a little.
  if (outer != m_panels.end() && entered.Depth <= outer->Depth) {
    entered.Depth = outer->Depth;
    entered.Rank = std::max(entered.Rank, outer->Rank + 0.25);
  }
  m_panels.push_back(entered);
  m_panel = &panel;
  if (!panel.IsClipping()) return;
  m_clips.push_back(Intersection(m_clips[m_clip], Place.Around(panel.View())));
  m_clip = m_clips.size() - 1;
}

// Walks through the whole scene, and leaves the visible items in the order of drawing.
void Stage::Collect(const Placement& view, Vec2 size) {
  m_items.clear();
  m_order.clear();
  m_panels.clear();
  m_clips.assign(1, {-size.x / 2, -size.y / 2, size.x, size.y});
  Place = view;
  Look = {};
  AlphaBelow = 1;
  m_is_dark = false;
  m_panel = nullptr;
  m_clip = 0;
  m_distance = 0;
  Walk(Engine::Root());
  PutInOrder();
}

// Collects what is drawn on the object and below it. Afterwards, the stage's members are as they were before.
void Stage::Walk(const SceneObject& object) {
  if (!object.m_shown) return;
  const Placement place = Place;
  const Paint look = Look;
  const bool is_dark = m_is_dark;
  const double distance = m_distance;
  const Panel* const panel = m_panel;
  const std::size_t clip = m_clip;

  Place = Place * object.LocalPlacement();
  m_distance += object.Position.z;
  const std::size_t first = m_items.size();
  for (const auto& each : object.m_components) {
    if (each->IsActive()) FrameLoop::Guard(*each, [&] { each->AddToStage(*this); });
  }
  // Fills in the items that the components have added. Only now all of them have had their effect on Place and Look.
  std::size_t end = first;
  for (std::size_t i = first; i < m_items.size(); ++i) {
    const Item item{m_items[i].What, Place, Look, m_panel, m_clip, m_distance};
    if (IsSeen(item)) m_items[end++] = item;
  }
  m_items.resize(end);

  // From here on, the members describe the children.
  Look.Multiply.a *= std::exchange(AlphaBelow, 1.0f);
  // An object with an opacity of 0 can still be touched.
  const bool needs_children = m_is_for_touches || Look.Multiply.a > 0;
  if (needs_children) {
    for (const auto& child : object.m_children) Walk(*child);
  }

  Place = place;
  Look = look;
  m_is_dark = is_dark;
  m_distance = distance;
  m_panel = panel;
  m_clip = clip;
}

// Does nothing for a disabled button, which is grey already, and within an object that is dark already.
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

// Whether any part of the item can be seen, or touched if this stage is for touches.
bool Stage::IsSeen(const Item& item) const {
  if (!m_is_for_touches && item.Look.Multiply.a <= 0) return false;
  return item.Place.Around(item.What->Bounds()).Touches(m_clips[item.Clip]);
}

// Sorts the panels and numbers them, and then sorts all items by the values that are listed at Drawable.
void Stage::PutInOrder() {
  std::ranges::sort(m_panels, [](const ShownPanel& a, const ShownPanel& b) {
    return a.Depth != b.Depth ? a.Depth < b.Depth : a.Rank < b.Rank;
  });
  int next = FirstPanelOrder;
  for (const ShownPanel& each : m_panels) {
    each.What->m_draw_order = next;
    next += OrdersPerPanel;
  }
  for (std::size_t i = 0; i < m_items.size(); ++i) {
    const Item& item = m_items[i];
    const int order = item.What->DrawOrder(item.In);
    // The distance only counts outside of panels, and for figures that are drawn above a panel.
    const bool ignores_distance = item.In && order == item.In->DrawOrder();
    const int nearness = ignores_distance ? 0 : ToInt(item.Distance * -NearnessPerUnit);
    m_order.push_back({order, nearness, item.What->Depth(), item.What->DrawNumber(), i});
  }
  if (!std::ranges::is_sorted(m_order)) std::ranges::sort(m_order);
}

// Draws the items in their order, and changes the clip area where it differs from that of the last item.
void Stage::DrawOn(Canvas& canvas, Content content) const {
  std::size_t clip = 0;
  for (const Rank& rank : m_order) {
    const Item& item = m_items[rank.Item];
    if (item.In && content == Content::WithoutPanels) continue;
    if (item.Clip != clip) {
      if (clip) canvas.PopClip();
      if (item.Clip) canvas.PushClip(m_clips[item.Clip]);
      clip = item.Clip;
    }
    FrameLoop::Guard(*item.What, [&] { item.What->Draw(canvas, item.Place, item.Look); });
  }
  if (clip) canvas.PopClip();
}

// Draws what a camera with a picture sees into that picture.
void Stage::DrawInto(const Camera& camera) {
  static auto* stage = new Stage(false);
  Picture picture = camera.Into->Picture();
  const Vec2 size = picture.Size();
  if (!(size.x > 0 && size.y > 0)) return;
  stage->Collect(camera.View(size.y), size);
  Canvas canvas(size);
  stage->DrawOn(canvas, Content::WithoutPanels);
  canvas.DrawRect({-size.x / 2, -size.y / 2, size.x, size.y}, {}, camera.Tint);
  picture.Redraw(canvas);
}

// Draws the pictures of cameras first, as the screen may show them, and then the screen.
void Stage::Draw() {
  static auto* stage = new Stage(false);
  for (const Camera* each : Camera::Shown()) {
    if (each->Into) DrawInto(*each);
  }
  Canvas& canvas = Frame();
  canvas.Clear();
  const Vec2 size = Screen::Units();
  stage->Collect(Camera::ScreenView(), size);
  stage->DrawOn(canvas, Content::All);
  const Camera* camera = Camera::Main();
  if (camera && camera->Tint.a > 0) canvas.DrawRect({-size.x / 2, -size.y / 2, size.x, size.y}, {}, camera->Tint);
  Screen::Show(canvas);
}

const Canvas& Stage::LastFrame() { return Frame(); }

// Searches from the top down for a collider that contains the point.
SceneObject* Stage::FindTouched(Vec2 point) const {
  for (auto rank = m_order.rbegin(); rank != m_order.rend(); ++rank) {
    const Item& item = m_items[rank->Item];
    const bool is_scaled_to_nothing = item.Place.Right.x * item.Place.Up.y == item.Place.Right.y * item.Place.Up.x;
    if (is_scaled_to_nothing || !m_clips[item.Clip].Contains(point)) continue;
    if (item.What->Bounds().Contains(item.Place.ToLocal(point))) return &item.What->Object();
  }
  return nullptr;
}
