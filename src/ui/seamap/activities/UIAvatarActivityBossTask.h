#pragma once

#include "model/missions/ActivityInst.h"
#include "ui/seamap/activities/ActivityPanel.h"

class UIAvatarItem;
class UIPriceItem;

// Introduces the boss of a hunt that has just begun. The player can attack him immediately.
class UIAvatarActivityBossTask : public ActivityPanel {
 public:
  // This panel opens by itself, for example when the player has opened the panel of a chapter. So it ignores taps until
  // he has had the time to see it.
  static constexpr bool IsAskedFor = false;
  Event<UIAvatarActivityBossTask&> OnActivityBossTaskClosed;

  void Create(ActivityInst& activity);

 private:
  void Destroyed() override;
  void ShowHuntsLeft();
  void OnClickConfirm() { JoinHunt(*MyActivityInst); }
  void OnClickCancel() { CloseUI(); }

  Ref<Label> UILabelTitle, UILabelInfo, UILabelName;
  Ref<Label> UILabelRemainTime;  // despite its name, the number of hunts that are left today
  Ref<UIAvatarItem> MyAvatarItem;
  Ref<Button> UIBtnContinue;
  Ref<UIPriceItem> UIPricePower;
  Template<SceneObject> PrefabEffectStart;

  RecordPtr<ActivityInst> MyActivityInst;
  HuntedBoss m_boss;

  FIELDS(UIAvatarActivityBossTask, UILabelTitle, UILabelInfo, UILabelName, UILabelRemainTime, MyAvatarItem,
         UIBtnContinue, UIPricePower, PrefabEffectStart)
  OPERATIONS(UIAvatarActivityBossTask, OnClickConfirm, OnClickCancel)
};
