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

// Returns the id of the tribe that the player follows, or that follows him. `friendship` is a FriendInst or a FansInst.
int OtherTribeID(const BaseInst& friendship);

// Whether the player follows this tribe.
bool IsFollowed(int tribe_inst_id);

// Whether the client has received the tribe's record within the last minute.
bool IsFresh(int tribe_inst_id);

// Returns "online", or for how long the tribe has been offline.
std::string OnlineText(const TribeInst& tribe);

}  // namespace Social

// Takes the player to the village of another tribe. Destroying the object cancels a visit that has not begun yet.
class TribeVisit {
 public:
  // `island`: an island that the player can win from the tribe during the visit, or null.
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
