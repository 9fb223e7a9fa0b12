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
  // For a mission of the tutorial: whether it finishes only when the player closes the chief's screen.
  virtual bool WaitsForScreen() const { return true; }

  AvatarInst* Chief() const { return MyTribe->MasterAvatarInst(); }
  // Points the guide hand at the button `item` or, if `is_selected` is true, at the button `action`.
  void PointAtItem(bool is_selected, const Ref<Button>& item, const Ref<Button>& action,
                   const Vec3& item_offset = {-50, -50, 0}, const Vec3& action_offset = {-50, -20, 0});
  void CheckUnlessCanAction() {
    if (!CanAction) CheckMissionCanAction();
  }
  void OnPaneChanged(Component& pane);
};
