#pragma once

#include "ui/seamap/routes/BoatBase.h"

struct TaskData;

// The ship of a port's event, which only shows what that is doing.
class UIFalseBoat : public BoatBase {
 public:
  enum class Voyage { Moored, In, Out };  // one that sails out is gone at the end

  void Create(const TaskData& port, Voyage voyage);

 private:
  std::string PictureName(int heading) const override;
  void StartMove(std::size_t leg);
  void OnClickBoat();

  int MaxStep = 3;  // the points of the route that it visits
  std::string NormalBoatName = "Boat", CarrierBoatName = "BoatG";

  const TaskData* m_port_data = nullptr;
  Voyage m_voyage = Voyage::Moored;
  std::vector<Vec2> m_route;

  FIELDS(UIFalseBoat, MaxStep, NormalBoatName, CarrierBoatName)
  OPERATIONS(UIFalseBoat, OnClickBoat)
};
