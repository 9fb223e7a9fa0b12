/*
 * Fills a panel that introduces the boss of a hunt, with the power cost and the hunts left today.
 * Create derives the boss from the activity, and a new day refreshes the count. That count also
 * decides whether UIBtnContinue is available. When the panel is destroyed, its listeners are told.
 */
#include "ui/seamap/activities/UIAvatarActivityBossTask.h"

#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/AvatarRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/seamap/map/SeaMap.h"

COMPONENT(UIAvatarActivityBossTask)

// Introduces the boss of a new hunt. Shows what it costs to attack him, and how many hunts are left today.
void UIAvatarActivityBossTask::Create(ActivityInst& activity) {
  MyActivityInst = &activity;
  m_boss = HuntedBoss(activity);
  Listen(CommonManager::OnNewDay, &UIAvatarActivityBossTask::ShowHuntsLeft);
  ShowHuntsLeft();
  SeaMap::ShowPowerCost(UIPricePower, m_boss.Task);
  AvatarInst* boss = m_boss.Inst();
  SetShown(MyAvatarItem, boss != nullptr);
  // The count and the cost are set before this point, so they appear even without a boss. Only the
  // avatar is hidden then, and the labels below keep their text.
  if (!boss) return;
  const AvatarData& row = *boss->MyData();
  SetText(UILabelTitle, Texts::Get("RecruitWarrior"), row.Name);
  SetText(UILabelName, row.Name);
  SetText(UILabelInfo, row.Info);
  if (!MyAvatarItem) return;
  MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, boss);
  EffectManager::CreateEffect(PrefabEffectStart, &MyAvatarItem->Object());
}

void UIAvatarActivityBossTask::ShowHuntsLeft() {
  const int hunts_left = SeaMap::MyTribe().GetRemainBossTaskCountToday();
  SetText(UILabelRemainTime, hunts_left);
  SetAvailable(UIBtnContinue, hunts_left > 0);
}

void UIAvatarActivityBossTask::Destroyed() {
  ActivityPanel::Destroyed();
  OnActivityBossTaskClosed(*this);
}
