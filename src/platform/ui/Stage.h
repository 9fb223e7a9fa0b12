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
// To collect everything, the stage walks through the shown objects of the scene, parents first, and calls AddToStage of
// each active component. In this function, a component can do two things:
// - It can add itself to the stage, so that it is drawn or can be touched.
// - It can change the public members of the stage, such as the opacity. They describe how the component's object and
//   its children are drawn.
class Stage {
 public:
  // Draws the frame. When the program starts, it sets Engine::Draw to this function.
  static void Draw();
  // The last frame, for screenshots.
  static const Canvas& LastFrame();

  // The following members are for Component::AddToStage. "The object" is the one that the component is on.

  // The object's position on the screen or, if a camera draws into a picture, its position in that picture.
  Placement Place;
  Paint Look;            // the opacity and colour effects of the object
  float AlphaBelow = 1;  // an additional opacity for the object's children, but not for the object itself
  // Darkens the object and its descendants. For a button that ignores taps for a moment.
  void Darken();
  void Add(const Drawable& drawable);
  // Called by a panel. From then on, everything that the panel's object and the object's descendants draw belongs to
  // the panel. It covers the contents of panels that are farther back, and is clipped if the panel has a clip area. But
  // if a descendant has a panel of its own, everything that is drawn there belongs to that inner panel instead.
  void Enter(const Panel& panel);
  // False if the object is so far outside the screen that not even a very large figure in its place would be visible.
  bool IsNearScreen() const;
  // Whether any part of `area` may be visible. The area is in the coordinates of the object whose component calls this
  // function.
  bool Shows(const Rect& area) const { return Place.Around(area).Touches(m_clips[m_clip]); }
  // A Stage is created for one of two purposes. True if this one only serves to find the object that a finger touches,
  // and false if it is used for drawing.
  bool IsForTouches() const { return m_is_for_touches; }

 private:
  friend class Touches;

  struct Item {
    const Drawable* What;
    Placement Place;
    Paint Look;
    const Panel* In;   // the innermost panel that contains the item; null outside of panels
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
  // Returns the object whose collider is on top at this point, or null. A Stage is created either for drawing or for
  // touches. This function needs a Stage for touches, because one for drawing contains no colliders.
  SceneObject* FindTouched(Vec2 point) const;

  bool m_is_for_touches;
  bool m_is_dark = false;
  const Panel* m_panel = nullptr;  // the innermost panel around the object that Walk has reached
  std::size_t m_clip = 0;          // the index in m_clips of the area to which this object is clipped
  double m_distance = 0;
  std::vector<Item> m_items;
  std::vector<Rank> m_order;
  std::vector<ShownPanel> m_panels;
  std::vector<Rect> m_clips;  // all clip areas; the first is the whole view
};
