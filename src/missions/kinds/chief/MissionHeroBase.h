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
  // Says at which tab of the chief's screen the guide hand points. Each tab opens a page, and the returned word is a
  // part of the name of the page's template, such as "Horse". If the word is empty, the hand points at no tab.
  virtual std::string_view TabWord() const { return {}; }
  virtual void PointInPane(SceneObject&) {}
  virtual void OnUIHeroOpened(UIHero& screen);
  // Whether a mission of the tutorial is finished only after the player has closed the chief's screen.
  virtual bool WaitsForScreen() const { return true; }

  AvatarInst* Chief() const { return MyTribe->MasterAvatarInst(); }
  // Lets the guide hand point at `item`, a button in a list. If the player has already selected the item, the hand
  // points at `action` instead, such as the button that improves the item.
  void PointAtItem(bool is_selected, const Ref<Button>& item, const Ref<Button>& action,
                   const Vec3& item_offset = {-50, -50, 0}, const Vec3& action_offset = {-50, -20, 0});
  void CheckUnlessCanAction() {
    if (!CanAction) CheckMissionCanAction();
  }
  void OnPaneChanged(Component& pane);
};
