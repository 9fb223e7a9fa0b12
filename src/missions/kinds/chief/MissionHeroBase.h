#pragma once

#include <string_view>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"

class UIHero;

// Base class of missions about the chief's skills, equipment and horse. The guide hand leads to an item on the chief's
// screen.
class MissionHeroBase : public GuidedMission {
 public:
  void CheckMissionCanAction() override;
  void UpdateIndicator() override;

 protected:
  void Created() override;
  void DoFinishMission() override;

  virtual bool CanImprove(const AvatarInst& chief) const = 0;
  // The guide hand leads to the page whose template has this word in its name, such as "Horse".
  virtual std::string_view TabWord() const { return {}; }
  virtual void PointInPane(SceneObject&) {}
  virtual void OnUIHeroOpened(UIHero& screen);
  // Whether a mission of the tutorial is finished only after the player has closed the chief's screen.
  virtual bool WaitsForScreen() const { return true; }

  AvatarInst* Chief() const { return MyTribe->MasterAvatarInst(); }
  // Points at the button `item`, which selects an item. If the item is selected already, points at `action` instead.
  void PointAtItem(bool is_selected, const Ref<Button>& item, const Ref<Button>& action,
                   const Vec3& item_offset = {-50, -50, 0}, const Vec3& action_offset = {-50, -20, 0});
  void CheckUnlessCanAction() {
    if (!CanAction) CheckMissionCanAction();
  }
  void OnPaneChanged(Component& pane);
};
