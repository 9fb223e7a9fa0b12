#pragma once

#include <string>
#include <vector>

#include "platform/ui/DisplayText.h"
#include "platform/ui/Ui.h"
#include "ui/common/TribeFetch.h"

class BaseInst;
class IslandInst;
class TribeInst;

// What the screens about other tribes share.
namespace Social {

int OtherTribeID(const BaseInst& friendship);  // of a friend's or a fan's record
bool IsFollowed(int tribe_inst_id);
bool IsFresh(int tribe_inst_id);  // its record is held, and came within the last minute
std::string OnlineText(const TribeInst& tribe);

}  // namespace Social

// The way to another tribe's home, from the strip or the sea map. The wait for a fresh record ends with this object.
class TribeVisit {
 public:
  void Begin(int tribe_inst_id, IslandInst* island = nullptr);  // which can be fought for there

 private:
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
