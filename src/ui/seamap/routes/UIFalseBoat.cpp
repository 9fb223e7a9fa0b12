#include "ui/seamap/routes/UIFalseBoat.h"

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "platform/base/Log.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"

COMPONENT(UIFalseBoat)

// Moors the ship in the port, or lets it sail in or out. Destroys the ship if the map has no route for it.
void UIFalseBoat::Create(const TaskData& port, Voyage voyage) {
  m_port_data = &port;
  m_voyage = voyage;
  if (!FindRoute()) {
    Log::Write(LogLevel::Warning, "BoatRoute Data Error");
    return Object().Destroy();
  }
  if (voyage == Voyage::In) std::ranges::reverse(m_route);  // m_route leads away from the port
  PlaceAt(m_route[0], /*coming_from=*/m_route[1]);
  if (voyage != Voyage::Moored) StartMove(0);
}

// Fills m_route with the beginning of the route to the port's last island. Returns false if the route is too short.
bool UIFalseBoat::FindRoute() {
  constexpr int FewestPoints = 2;  // for the ship's place and its course
  const auto& islands = DataBank().GetTasksByParent(m_port_data->ID);
  if (islands.empty()) return false;
  for (int position = 0; position < std::max(MaxStep, FewestPoints); ++position) {
    const std::optional<Vec2> point = UITaskBoard::PlaceOfRoot(islands.back()->ID, position);
    if (!point) return false;
    m_route.push_back(*point);
  }
  return true;
}

// Returns the name of the ship's picture for a course. Merchants' ships use only two pictures.
std::string UIFalseBoat::PictureName(int heading) const {
  const TaskEventType event = m_port_data->MyEventType();
  const bool is_merchant = event == TaskEventType::Carrier || event == TaskEventType::Market;
  return is_merchant ? CarrierBoatName + (heading <= 90 ? "36" : "144") : NormalBoatName + std::to_string(heading);
}

// Sails the route, beginning with the given leg. A ship that comes in appears on its first leg, and a ship that leaves
// disappears on its last one.
void UIFalseBoat::StartMove(std::size_t leg) {
  constexpr float Invisible = 0, Visible = 1;
  const std::size_t legs = m_route.size() - 1;
  const bool leaves = m_voyage == Voyage::Out;
  if (leg == legs) {  // the end of the route
    if (leaves) Object().Destroy();
    return;
  }
  const bool sails = SailTo(m_route[leg + 1], [this, leg] { StartMove(leg + 1); });
  if (!sails) return;                                    // the ship has no TweenPosition
  const float seconds = Get<TweenPosition>()->Duration;  // of this leg
  const bool is_first_leg = leg == 0, is_last_leg = leg + 1 == legs;
  if (leaves && is_last_leg) TweenAlpha::Begin(Object(), seconds, Visible, Invisible);
  if (!leaves && is_first_leg) TweenAlpha::Begin(Object(), seconds, Invisible, Visible);
}

void UIFalseBoat::OnClickBoat() {
  const UITaskItem* port = TaskBoard().FindTaskItem(m_port_data->ID);
  if (port && port->MyIcon) port->MyIcon->OnClickIcon();
}
