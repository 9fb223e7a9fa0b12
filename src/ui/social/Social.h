#pragma once

#include <string>
#include <vector>

#include "platform/ui/DisplayText.h"
#include "platform/ui/Ui.h"
#include "ui/common/TribeFetch.h"

class BaseInst;
class IslandInst;
class TribeInst;

// Functions that several screens about other tribes need.
namespace Social {

// Returns the id of the tribe that follows the player's tribe or is followed by it. `friendship` is a FriendInst
// or a FansInst, the records of who follows whom.
int OtherTribeID(const BaseInst& friendship);

// Whether the player follows this tribe.
bool IsFollowed(int tribe_inst_id);

// Whether the client has received the tribe's record within the last minute.
bool IsFresh(int tribe_inst_id);

// Returns "online", or for how long the tribe has been offline.
std::string OnlineText(const TribeInst& tribe);

}  // namespace Social

// Takes the player to the village of another tribe. It may have to request that tribe's record from the server first.
// If this object is destroyed before the client receives the record, the visit is cancelled.
class TribeVisit {
 public:
  // Begins a visit to the tribe's village. `island` is an island that the tribe holds, or null. If there is an island,
  // the player can attack the tribe during the visit, to win the island.
  void Begin(int tribe_inst_id, IslandInst* island = nullptr);

 private:
  static void GoTo(int tribe_inst_id, IslandInst* island);

  TribeFetch m_fetch;
};

// Base of the rows that show a tribe.
class UITribeRow : public Component {
 protected:
  void ShowTribe(const TribeInst& tribe);

 private:
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelGrade, UILabelStars, UILabelBattlePoint, UILabelOnline, UILabelVip;
  Ref<SceneObject> RootVIP;

  FIELDS(UITribeRow, UILabelName)
  OPTIONAL_FIELDS(UITribeRow, UISpriteIcon, UILabelGrade, UILabelStars, UILabelBattlePoint, UILabelOnline, UILabelVip,
                  RootVIP)
};
