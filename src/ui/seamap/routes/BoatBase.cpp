#include "ui/seamap/routes/BoatBase.h"

#include <cmath>

#include "app/widgets/Looks.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UIBoatRootItem)
COMPONENT(BoatBase)

int BoatBase::Heading(Vec2 from, Vec2 to) {
  constexpr int Step = 36;  // degrees between two pictures
  constexpr float DegreesPerRadian = 57.29578f;
  const Vec2 course = to - from;
  if (course.Length() < 1e-15f) return 0;
  const float degrees =
      static_cast<float>(std::acos(std::clamp<double>(course.y / course.Length(), -1, 1))) * DegreesPerRadian;
  return ToInt(std::nearbyint(degrees / Step)) * Step;
}

void BoatBase::Created() {
  if (Tween* sailing = Get<TweenPosition>()) sailing->Stop();
  if (Tween* rocking = UIBtnBoat ? UIBtnBoat->Get<TweenRotation>() : nullptr) rocking->Stop();
}

Vec2 BoatBase::Place() const { return SeaMap::PlaceOf(Object()); }

void BoatBase::UpdateBoatDirection(Vec2 from, Vec2 to) {
  if (!UISpriteIcon) return;
  ShowPicture(UISpriteIcon, PictureName(Heading(from, to)));
  if (from.x != to.x) UISpriteIcon->Object().Scale = {from.x < to.x ? -1.0f : 1.0f, 1, 1};  // the pictures face left
}

void BoatBase::PlaceAt(Vec2 place, Vec2 coming_from) {
  Object().Position = SeaMap::ToPosition(place);
  UpdateBoatDirection(coming_from, place);
}

UIBoatRootItem* BoatBase::PlaceOnRoute(int task_id, int position, int port_id) {
  UIBoatRootItem* point = TaskBoard().FindBoatRootByPosition(task_id, position);
  if (!point) return nullptr;
  const UIBoatRootItem* before = position > 0 ? TaskBoard().FindBoatRootByPosition(task_id, position - 1) : nullptr;
  PlaceAt(point->Place(),
          /*coming_from=*/before ? before->Place() : UITaskBoard::PlaceOfTask(port_id).value_or(Vec2()));
  return point;
}

// Lets the boat sail to the place, and then calls `arrived`. Returns false if the boat has no TweenPosition.
bool BoatBase::SailTo(Vec2 place, std::function<void()> arrived) {
  UpdateBoatDirection(Place(), place);
  TweenPosition* sailing = Get<TweenPosition>();
  m_is_moving = sailing != nullptr;
  if (!sailing) return false;
  TweenPosition::Begin(Object(), sailing->Duration, SeaMap::ToPosition(place));  // starts the tween `sailing`
  // If this trip interrupts an earlier trip, removes the listener of the earlier trip.
  sailing->OnEnd.Clear();
  ListenOnce(sailing->OnEnd, [this, arrived = std::move(arrived)] {
    m_is_moving = false;
    arrived();
  });
  if (Tween* rocking = UIBtnBoat ? UIBtnBoat->Get<TweenRotation>() : nullptr) rocking->Restart();
  return true;
}

// Moves the boat to the place while the view follows it, and then calls `arrived`.
bool BoatBase::SailWithCameraTo(Vec2 place, std::function<void()> arrived) {
  const bool sails = SailTo(place, [arrived = std::move(arrived)] {
    TaskBoard().DragMapControler->StopBindCamera();
    arrived();
  });
  if (sails) TaskBoard().DragMapControler->BindCameraToTarget(Object());
  return sails;
}
