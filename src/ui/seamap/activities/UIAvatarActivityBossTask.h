#pragma once

#include "model/missions/ActivityInst.h"
#include "ui/seamap/activities/ActivityPanel.h"

class UIAvatarItem;
class UIPriceItem;

// Introduces the boss that a battle has roused. The player may attack him at once.
class UIAvatarActivityBossTask : public ActivityPanel {
 public:
  static constexpr bool IsAskedFor = false;  // but for whatever he has come up after
  Event<UIAvatarActivityBossTask&> OnActivityBossTaskClosed;

  void Create(ActivityInst& activity);

 private:
  void Destroyed() override;
  void ShowHuntsLeft();
  void OnClickConfirm() { JoinHunt(*MyActivityInst); }
  void OnClickCancel() { CloseUI(); }

  Ref<Label> UILabelTitle, UILabelInfo, UILabelName;
  Ref<Label> UILabelRemainTime;  // the hunts that are left today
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
