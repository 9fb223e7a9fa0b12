#include "ui/battle/BattleScreen.h"

#include "battle/UIStarRuleItem.h"
#include "scene/UIHpBar.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/battle/controls/BtnCreateSkill.h"
#include "ui/battle/controls/HeroControls.h"
#include "ui/battle/hud/HeroButtons.h"
#include "ui/battle/hud/UIActRankBoard.h"
#include "ui/battle/hud/UIBattleBoards.h"
#include "ui/battle/result/UIBattleResult.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "world/DragController.h"
#include "world/buildings/kinds/BuildingHomePK.h"

COMPONENT(BattleScreen)

BattleScreen* BattleScreen::Get() { return dynamic_cast<BattleScreen*>(Instance.Get()); }

void BattleScreen::Created() {
  BattleManager::Created();
  Listen(BtnCreateIcon::OnBtnDoAction, &BattleScreen::OnBtnDoAction);
  Listen(BuildingHomePK::OnBuildingHomePKUpdateNext, &BattleScreen::OnBuildingHomePKUpdateNext);
  ListenToPanels();
  SetShown(HeroControlRoot, ShowHero);
  // Moves the boss's card to the left, as the attack button is on the right.
  if (ShowHero && BossBtnRoot) BossBtnRoot->Position.x *= -1;
}

void BattleScreen::ClearButtonList() {
  ClearCards();
  ClearPanels();
  ClearSkillButtonList(0);
  ClearSkillButtonList(1);
}

// Decides what touches of the battlefield do: move the camera (can_drag), or stop the player's hero (TouchScreen).
void BattleScreen::ChangeDrapSceneState(bool can_drag) {
  BattleManager::ChangeDrapSceneState(can_drag);
  if (MyTouchScreen) MyTouchScreen->IsEnable = !can_drag;
}

// Marks a button with a pointer. If the pointer is at another button, it glides to the new one.
void BattleScreen::PointAt(Ref<SceneObject>& pointer, BtnCreateIcon& button) const {
  if (!pointer || pointer->IsDying()) {
    pointer = PrefabEffectIndicate.Create(&button.Object());
    return;
  }
  pointer->SetParent(&button.Object(), KeepPlace::InWorld);
  Spring::Begin(*pointer, {}, 8);
}

void BattleScreen::Discard(Ref<SceneObject>& object) {
  if (object) object->Destroy();
  object = nullptr;
}
