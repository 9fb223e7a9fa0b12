#pragma once

#include <string_view>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"

class UIHero;

// Base of the kinds about the chief's skills, equipment and horse. The hand leads through the great house to his
// screen, and there to a tab, to a thing in its pane, and to the button beside it.
class MissionHeroBase : public GuidedMission {
 public:
  void CheckMissionCanAction() override;
  void UpdateIndicator() override;

 protected:
  void Created() override;
  void DoFinishMission() override;

  virtual bool CanImprove(const AvatarInst& chief) const = 0;
  virtual std::string_view TabWord() const { return {}; }  // in the name of its pane's template; none for no tab
  virtual void PointInPane(SceneObject&) {}
  virtual void OnUIHeroOpened(UIHero& screen);
  virtual bool WaitsForScreen() const { return true; }  // as a step of the tutorial it ends when that is closed

  AvatarInst* Chief() const { return MyTribe->MasterAvatarInst(); }
  // At the thing while it is not the chosen one, and then at the button.
  void PointAtItem(bool is_chosen, const Ref<Button>& item, const Ref<Button>& action,
                   const Vec3& item_offset = {-50, -50, 0}, const Vec3& action_offset = {-50, -20, 0});
  void CheckUnlessCanAction() {
    if (!CanAction) CheckMissionCanAction();
  }
  void OnPaneChanged(Component& pane);
};
