#include "ui/seamap/routes/UIFalseBoat.h"

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "platform/base/Log.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"

COMPONENT(UIFalseBoat)

// Places the ship on the route from the port to its last island, of which it uses only the first points. It sails there
// unless it is moored. Destroys the ship if one of these points does not exist.
void UIFalseBoat::Create(const TaskData& port, Voyage voyage) {
  m_port_data = &port;
  m_voyage = voyage;
  const auto& islands = DataBank().GetTasksByParent(port.ID);
  for (int position = 0; position < std::max(MaxStep, 2); ++position) {  // a route needs at least two points
    const std::optional<Vec2> point =
        islands.empty() ? std::nullopt : UITaskBoard::PlaceOfRoot(islands.back()->ID, position);
    if (!point) {
      Log::Write(LogLevel::Warning, "BoatRoute Data Error");
      return Object().Destroy();
    }
    m_route.push_back(*point);
  }
  if (voyage == Voyage::In) std::ranges::reverse(m_route);
  PlaceAt(m_route[0], m_route[1]);
  if (voyage != Voyage::Moored) StartMove(0);
}

// Returns the ship's picture for a course. Merchants' ships use only two of theirs.
std::string UIFalseBoat::PictureName(int heading) const {
  const TaskEventType event = m_port_data->MyEventType();
  const bool is_merchant = event == TaskEventType::Carrier || event == TaskEventType::Market;
  return is_merchant ? CarrierBoatName + (heading <= 90 ? "36" : "144") : NormalBoatName + std::to_string(heading);
}

// Sails one leg of the route and then the next ones. The ship fades in or out on the leg that is farthest from the
// port.
void UIFalseBoat::StartMove(std::size_t leg) {
  const bool leaves = m_voyage == Voyage::Out;
  if (leg + 1 >= m_route.size()) {
    if (leaves) Object().Destroy();
    return;
  }
  if (!SailTo(m_route[leg + 1], [this, leg] { StartMove(leg + 1); })) return;
  const bool is_farthest_leg = leaves ? leg + 2 == m_route.size() : leg == 0;
  if (is_farthest_leg) TweenAlpha::Begin(Object(), Get<TweenPosition>()->Duration, leaves ? 1 : 0, leaves ? 0 : 1);
}

void UIFalseBoat::OnClickBoat() {
  const UITaskItem* port = TaskBoard().FindTaskItem(m_port_data->ID);
  if (port && port->MyIcon) port->MyIcon->OnClickIcon();
}
