#pragma once

#include "ui/seamap/routes/BoatBase.h"

struct TaskData;

// A ship that only illustrates the event of a port: it lies in the port, comes in or leaves. A tap on it counts as a
// tap on the port.
class UIFalseBoat : public BoatBase {
 public:
  enum class Voyage { Moored, In, Out };  // a ship that sails out disappears at the end of its route

  void Create(const TaskData& port, Voyage voyage);

 private:
  std::string PictureName(int heading) const override;
  bool FindRoute();
  void StartMove(std::size_t leg);
  void OnClickBoat();

  int MaxStep = 3;  // how many points of the route the ship visits
  std::string NormalBoatName = "Boat", CarrierBoatName = "BoatG";

  const TaskData* m_port_data = nullptr;
  Voyage m_voyage = Voyage::Moored;
  std::vector<Vec2> m_route;

  FIELDS(UIFalseBoat, MaxStep, NormalBoatName, CarrierBoatName)
  OPERATIONS(UIFalseBoat, OnClickBoat)
};
