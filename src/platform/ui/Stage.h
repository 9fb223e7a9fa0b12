#pragma once

#include <cstddef>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/ui/Drawable.h"

class Camera;
class Panel;

// Walks through all that is shown and puts it in the order in which it is drawn. Drawing follows that order, and
// touches follow it back: what is seen on top is what is touched.
//
// On the way, the components of each object may change how it and all below it are seen: see Component::AddToStage.
class Stage {
 public:
  // Draws the frame. To be called as Engine::Draw.
  static void Draw();
  // What the last frame showed, for screenshots.
  static const Canvas& LastFrame();

  // How the present object is seen, for AddToStage.
  Placement Place;            // from its measure to the screen's
  Paint Look;                 // comes from above and goes on to all below
  float AlphaBelow = 1;       // of all below, but not of the object itself
  bool HoldsButtons = false;  // none here and below hears a finger yet
  bool HoldsTerms = false;    // at least none that has Terms
  void Darken();              // what does not hear yet, with all below; what is disabled stays grey
  void Add(const Drawable& drawable);
  void Enter(const Panel& panel);
  bool IsNearScreen() const;  // the present object, so that even a giant standing there might be seen
  bool Shows(const Rect& area) const { return Place.Around(area).Touches(m_clips[m_clip]); }  // any of it
  bool IsForTouches() const { return m_is_for_touches; }

 private:
  friend class Touches;

  struct Item {
    const Drawable* What;
    Placement Place;
    Paint Look;
    const Panel* In;
    std::size_t Clip;  // of m_clips
    double Distance;
  };
  struct Rank {  // what decides the order, from the first member to the last
    int Order;
    int Nearness;
    int Depth;
    long Number;
    std::size_t Item;
    auto operator<=>(const Rank&) const = default;
  };
  struct ShownPanel {
    const Panel* What;
    int Depth;
    double Rank;
  };

  explicit Stage(bool is_for_touches) : m_is_for_touches(is_for_touches) {}
  // Collects what is seen within the area around (0, 0), in order.
  void Collect(const Placement& view, Vec2 area);
  void Walk(const SceneObject& object);
  bool IsSeen(const Item& item) const;
  void PutInOrder();
  void DrawOn(Canvas& canvas, bool with_panels) const;
  static void DrawInto(const Camera& camera);
  // The object whose collider lies on top there.
  SceneObject* FindTouched(Vec2 point) const;

  bool m_is_for_touches;
  bool m_is_dark = false;
  const Panel* m_panel = nullptr;
  std::size_t m_clip = 0;
  double m_distance = 0;
  std::vector<Item> m_items;
  std::vector<Rank> m_order;
  std::vector<ShownPanel> m_panels;
  std::vector<Rect> m_clips;
};
