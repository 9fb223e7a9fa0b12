#pragma once

#include <string_view>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"

class UIHero;

// Base class of missions about the chief's skills, equipment and horse. The guide hand leads to the home building
// and from there to the chief's screen (UIHero). There it points at a tab, then at an item in this tab, such as a
// skill, and at last at the button that improves the item.
class MissionHeroBase : public GuidedMission {
 public:
  void CheckMissionCanAction() override;
  void UpdateIndicator() override;

 protected:
  void Created() override;
  void DoFinishMission() override;

  virtual bool CanImprove(const AvatarInst& chief) const = 0;
  // The chief's screen has several tabs, and the guide hand has to find the right one. Returns a word that the name of
  // this tab's template contains, such as "Horse". If the word is empty, the guide hand points at no tab.
  virtual std::string_view TabWord() const { return {}; }
  virtual void PointInPane(SceneObject&) {}
  virtual void OnUIHeroOpened(UIHero& screen);
  // Whether a mission of the tutorial is finished only after the player has closed the chief's screen.
  virtual bool WaitsForScreen() const { return true; }

  AvatarInst* Chief() const { return MyTribe->MasterAvatarInst(); }
  // Points at an item in the list. If the player has already selected the item, points at the button that improves it.
  void PointAtItem(bool is_selected, const Ref<Button>& item, const Ref<Button>& action,
                   const Vec3& item_offset = {-50, -50, 0}, const Vec3& action_offset = {-50, -20, 0});
  void CheckUnlessCanAction() {
    if (!CanAction) CheckMissionCanAction();
  }
  void OnPaneChanged(Component& pane);
};
