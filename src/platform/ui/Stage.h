#pragma once

#include <cstddef>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/ui/Drawable.h"

class Camera;
class Panel;

// Collects everything that is drawn in a frame, in the order of drawing. Also finds the object that a finger touches.
//
// The stage calls AddToStage of active components. There, a component can add itself to the stage. It can also change
// the public members, such as the opacity, for its object and the object's children.
class Stage {
 public:
  static void Draw();  // draws the scene on the screen
  // The last frame, for screenshots.
  static const Canvas& LastFrame();

  // Components use the following members in AddToStage. Most of these members describe the component's object.

  // The object's position on the screen or, if a camera draws into a picture, its position in that picture.
  Placement Place;
  Paint Look;            // the opacity and colour effects of the object
  float AlphaBelow = 1;  // an additional opacity for the object's children, but not for the object itself
  // Darkens the object and its descendants. For a button that ignores taps for a moment.
  void Darken();
  void Add(const Drawable& drawable);
  // To be called by a panel: puts its object and all descendants into the panel.
  void Enter(const Panel& panel);
  // False if the object is so far outside the screen that not even a very large figure in its place would be visible.
  bool IsNearScreen() const;
  // Whether any part of `area` may be visible. The area is in the coordinates of the object whose component calls this
  // function.
  bool Shows(const Rect& area) const { return Place.Around(area).Touches(m_clips[m_clip_index]); }
  // Whether this stage only serves to find the object that a finger touches, and not to draw.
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
  // Returns the object with the topmost collider at this point, or null. Only for a stage whose IsForTouches() is true.
  SceneObject* FindTouched(Vec2 point) const;

  bool m_is_for_touches;
  bool m_is_dark = false;
  const Panel* m_panel = nullptr;  // the innermost panel around the object that Walk has reached
  std::size_t m_clip_index = 0;    // the index in m_clips of the area to which this object is clipped
  double m_z = 0;                  // the z coordinate of this object in the scene
  std::vector<Item> m_items;
  std::vector<Rank> m_order;
  std::vector<ShownPanel> m_panels;
  std::vector<Rect> m_clips;  // all clip areas; the first is the whole view
};
