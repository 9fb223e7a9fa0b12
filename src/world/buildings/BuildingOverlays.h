#pragma once

#include <string>

#include "platform/ui/Ui.h"

class Building;
class UIProcessBar;

// Base of the markers on busy buildings. They show the remaining time, and how many diamonds it costs to finish the
// work at once.
class UIBuildingOverlay : public Component {
 public:
  Ref<Button> UIBtnFinish;  // its object is named "BtnFinish_" plus the ID of the building's record
  Ref<Building> OwnerBuilding;

 protected:
  // With `has_refund_badge`, a badge tells new players that they will later get back the diamonds that they pay to
  // finish the work at once.
  void Attach(Building& owner, float height, bool has_refund_badge);
  void StartBar(float total_time);
  virtual void ShowRemainTime(float seconds);

  Ref<Sprite> UISpriteIcon;

 private:
  void Step(float) override;

  Ref<UIProcessBar> ProcessBar;
  Ref<Sprite> UISpriteReturnBG;
  Ref<Label> UILabelDiamonds;

  FIELDS(UIBuildingOverlay, UIBtnFinish, UILabelDiamonds)
  OPTIONAL_FIELDS(UIBuildingOverlay, ProcessBar, UISpriteIcon, UISpriteReturnBG)
};

// The marker on a building that is under construction.
class UIBuildingInBuild : public UIBuildingOverlay {
 public:
  static inline Event<UIBuildingInBuild&> OnUIBuildingInBuildOpen;

  void Create(Building& owner);

 private:
  void Start() override { OnUIBuildingInBuildOpen(*this); }
  void OnClickFinish();

  OPERATIONS(UIBuildingInBuild, OnClickFinish)
};

// The marker on a building that is being upgraded.
class UIBuildingUpgrading : public UIBuildingOverlay {
 public:
  void Create(Building& owner);

 private:
  void OnClickFinish();

  OPERATIONS(UIBuildingUpgrading, OnClickFinish)
};

// The marker on a building that makes a product or trains an avatar. The building removes it when the work is done.
class UIBuildingInWork : public UIBuildingOverlay {
 public:
  Event<> OnFinishImmediately;

  void Create(Building& owner, int product_id, const std::string& sprite_name);

 private:
  void ShowRemainTime(float seconds) override;
  void OnClickFinishImmediately() { OnFinishImmediately(); }

  Ref<Label> UILabelTime;
  Ref<ProgressBar> UISliderTime;

  float m_total_time = 0;  // in seconds
  int m_shown_seconds = -1;

  FIELDS(UIBuildingInWork, UILabelTime, UISliderTime)
  OPERATIONS(UIBuildingInWork, OnClickFinishImmediately)
};
