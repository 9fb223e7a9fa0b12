#pragma once

#include <functional>

#include "ui/seamap/map/UITaskDrag.h"

// One of the points of a route. Boats sail from point to point, beginning at point 0.
class UIBoatRootItem : public MapObject {
 public:
  Vec2 Place() const { return {Object().Position.x, Object().Position.y}; }

  int Position = 0;  // the number of this point on its route
};

// Base of all boats on the map. A boat turns its bow into the direction of its course, and sails from point to point.
class BoatBase : public MapObject {
 public:
  // Returns the angle between the course and straight up in degrees, rounded to a multiple of 36. PictureName chooses
  // the boat's picture for this angle.
  static int Heading(Vec2 from, Vec2 to);

  void UpdateBoatDirection(Vec2 from, Vec2 to);

  Ref<Button> UIBtnBoat;

 protected:
  void Created() override;
  virtual std::string PictureName(int heading) const = 0;

  Vec2 Place() const;
  void PlaceAt(Vec2 place, Vec2 coming_from);
  // Puts the boat at point number `position` of the task's route. Returns null if the route has no such point.
  UIBoatRootItem* PlaceOnRoute(int task_id, int position, int port_id);
  // SailTo and SailWithCameraTo return false if the boat has no TweenPosition.
  bool SailTo(Vec2 place, std::function<void()> arrived);
  bool SailWithCameraTo(Vec2 place, std::function<void()> arrived);

  SoundClip AudioClipArrive;
  bool m_is_moving = false;

 private:
  Ref<Sprite> UISpriteIcon;

  FIELDS(BoatBase, AudioClipArrive)
  OPTIONAL_FIELDS(BoatBase, UIBtnBoat, UISpriteIcon)
};
