#pragma once

#include <cstddef>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/ui/Drawable.h"

class Camera;
class Panel;

// Collects everything that is drawn in a frame and sorts it by Drawable's order. Touches use the same order in reverse,
// so that the player touches what is seen on top.
//
// For that, the stage walks through the shown objects of the scene, parents first, and calls AddToStage of each active
// component. There, a component adds itself, and may change the public members of the stage: these describe how the
// present object is drawn, and its children inherit them.
class Stage {
 public:
  // Draws the frame. The program sets it as Engine::Draw.
  static void Draw();
  // The last frame, for screenshots.
  static const Canvas& LastFrame();

  Placement Place;       // the position of the object on the screen, or in the picture of a camera
  Paint Look;            // the opacity and colour effects of the object
  float AlphaBelow = 1;  // an opacity that only affects what is below the object, not the object itself
  void Darken();         // darkens the object and all below it: for a button that ignores taps for a moment
  void Add(const Drawable& drawable);
  void Enter(const Panel& panel);  // the drawables of this object and all below it belong to the panel
  bool IsNearScreen() const;       // whether a figure at the object's position might be visible, even a very large one
  // Whether any part of the area, which is in coordinates of the object, is visible.
  bool Shows(const Rect& area) const { return Place.Around(area).Touches(m_clips[m_clip]); }
  bool IsForTouches() const { return m_is_for_touches; }  // true if this stage only looks for what a finger touches

 private:
  friend class Touches;

  struct Item {
    const Drawable* What;
    Placement Place;
    Paint Look;
    const Panel* In;   // null outside of panels
    std::size_t Clip;  // the index of its clip area in m_clips
    double Distance;   // the z coordinate in the scene; items with a larger one are farther away
  };
  struct Rank {  // sorts the items: a member only counts if all before it are equal
    int Order;
    int Nearness;
    int Depth;
    long Number;
    std::size_t Item;  // the index in m_items
    auto operator<=>(const Rank&) const = default;
  };
  struct ShownPanel {
    const Panel* What;
    int Depth;
    double Rank;  // of two panels with equal depth, the one with the higher rank is on top
  };

  explicit Stage(bool is_for_touches) : m_is_for_touches(is_for_touches) {}
  // Collects what is visible in an area of this size around (0, 0). `view` converts coordinates of the scene into
  // those of the area.
  void Collect(const Placement& view, Vec2 size);
  void Walk(const SceneObject& object);
  void AddItemsOf(const SceneObject& object);
  bool IsSeen(const Item& item) const;
  void NumberPanels();
  void PutInOrder();
  enum class Content { All, WithoutPanels };
  void DrawOn(Canvas& canvas, Content content) const;
  static void DrawInto(const Camera& camera);
  // Returns the object whose collider is on top at this point, or null. Only for stages with IsForTouches().
  SceneObject* FindTouched(Vec2 point) const;

  bool m_is_for_touches;
  bool m_is_dark = false;
  const Panel* m_panel = nullptr;  // the innermost panel around the present object
  std::size_t m_clip = 0;          // the index of the present clip area in m_clips
  double m_distance = 0;
  std::vector<Item> m_items;
  std::vector<Rank> m_order;
  std::vector<ShownPanel> m_panels;
  std::vector<Rect> m_clips;  // all clip areas; the first is the whole view
};
