#pragma once

#include <cstddef>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/ui/Drawable.h"

class Camera;
class Panel;

// Collects everything that is drawn in a frame, in the order of drawing. Also finds the object that a finger touches.
// Components add themselves in their hook AddToStage.
class Stage {
 public:
  static void Draw();  // draws the scene on the screen
  // The last frame, for screenshots.
  static const Canvas& LastFrame();

  // The members below are for the hook Component::AddToStage. "The object" means the component's object.

  // The object's position on the screen or, if a camera draws into a picture, its position in that picture.
  Placement Place;
  Paint Look;            // the opacity and colour effects of the object
  float AlphaBelow = 1;  // an additional opacity for the object's children, but not for the object itself
  // Darkens the object and its descendants. For a button that ignores taps for a moment.
  void Darken();
  void Add(const Drawable& drawable);
  // To be called by a panel. Makes the panel's object and all descendants part of the panel.
  void Enter(const Panel& panel);
  // False if the component's object is too far outside the screen to be visible.
  bool IsNearScreen() const;
  // Whether any part of `area` may be visible. The area is in the coordinates of the object whose component calls this
  // function.
  bool Shows(const Rect& area) const { return Place.Around(area).Touches(m_clips[m_clip_index]); }
  // True if objects are collected to find the touched one, false if they are collected for drawing.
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
  // Returns the object with the topmost collider at this point, or null.
  SceneObject* FindTouched(Vec2 point) const;

  bool m_is_for_touches;
  bool m_is_dark = false;
  const Panel* m_panel = nullptr;  // the innermost panel around the object that is being added
  std::size_t m_clip_index = 0;    // the index in m_clips of the present clip area
  double m_z = 0;                  // the z coordinate, in the scene, of the object that is being added
  std::vector<Item> m_items;
  std::vector<Rank> m_order;
  std::vector<ShownPanel> m_panels;
  std::vector<Rect> m_clips;  // all clip areas; the first is the whole view
};
