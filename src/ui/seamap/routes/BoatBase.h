#pragma once

#include <functional>

#include "ui/seamap/map/UITaskDrag.h"

// One point of a route. Point 0 lies beside the port.
class UIBoatRootItem : public MapObject {
 public:
  Vec2 Place() const { return {Object().Position.x, Object().Position.y}; }

  int Position = 0;
};

// What all boats can do: turn their bow, and sail a leg.
class BoatBase : public MapObject {
 public:
  // In degrees from straight up, to either side, in the steps that there are pictures for.
  static int Heading(Vec2 from, Vec2 to);

  void UpdateBoatDirection(Vec2 from, Vec2 to);

  Ref<Button> UIBtnBoat;

 protected:
  void Created() override;
  virtual std::string PictureName(int heading) const = 0;

  Vec2 Place() const;
  void PlaceAt(Vec2 place, Vec2 coming_from);
  // At a point of the route of that task, as if it had come from the one before, or from the port.
  UIBoatRootItem* PlaceOnRoute(int task_id, int position, int port_id);
  // False when it has no tween to sail with.
  bool SailTo(Vec2 place, std::function<void()> arrived);
  bool SailWithCameraTo(Vec2 place, std::function<void()> arrived);  // the camera follows

  SoundClip AudioClipArrive;
  bool m_is_moving = false;

 private:
  Ref<Sprite> UISpriteIcon;

  FIELDS(BoatBase, AudioClipArrive)
  OPTIONAL_FIELDS(BoatBase, UIBtnBoat, UISpriteIcon)
};
