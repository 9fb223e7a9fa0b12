#include "world/buildings/BuildingOverlays.h"

#include "app/CommonTexts.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIProcessBar.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuildingInBuild)
COMPONENT(UIBuildingUpgrading)
COMPONENT(UIBuildingInWork)

void UIBuildingOverlay::Attach(Building& owner, float height, bool is_returned) {
  constexpr int GradeOfReturn = 10;
  constexpr float InFront = -100;
  OwnerBuilding = owner;
  Object().Position = {owner.BodyRect.x / 2, height, InFront};
  if (UIBtnFinish) UIBtnFinish->Object().SetName("BtnFinish_" + std::to_string(owner.InstID));
  const TribeInst* tribe = AccountInfo::MyTribe();
  SetShown(UISpriteReturnBG, is_returned && tribe && tribe->Grade < GradeOfReturn);
}

void UIBuildingOverlay::StartBar(float total_time) {
  constexpr float Width = 200;
  if (ProcessBar) {
    ProcessBar->SetWidth(Width, true);
    ProcessBar->SetTotalTime(total_time);
  }
  Step(0);
}

void UIBuildingOverlay::Step(float) {
  if (!OwnerBuilding || !OwnerBuilding->MyInst) return;
  ShowRemainTime(OwnerBuilding->MyInst->RemainTime());
  const bool is_covered = OwnerBuilding->IsMenuOpen() || OwnerBuilding->CurMoveStep() != Building::MoveStep::None;
  SetShown(UIBtnFinish, !is_covered);  // by the menu or the arrows, which have the same place
}

void UIBuildingOverlay::ShowRemainTime(float seconds) {
  if (ProcessBar) ProcessBar->UpdateProcessByRemainTime(seconds);
  if (seconds >= 0) SetText(UILabelDiamonds, CommonManager::ConvertTimeToDiamond(seconds));
}

// --- building ---

void UIBuildingInBuild::Create(Building& owner) {
  Attach(owner, 230, true);
  StartBar(owner.BuildTime());
  Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
    if (&building == OwnerBuilding.Get()) Object().Destroy();
  });
}

void UIBuildingInBuild::OnClickFinish() {
  if (OwnerBuilding && OwnerBuilding->ProtoID > 0 && OwnerBuilding->FinishBuildImmediately()) Object().Destroy();
}

// --- upgrading ---

void UIBuildingUpgrading::Create(Building& owner) {
  Attach(owner, 130, true);
  StartBar(owner.MyInst ? owner.MyInst->UpgradeTime() : 0);
  Listen(BuildingInfo::OnBuildingUpgrade, [this](BuildingInst& inst) {
    if (OwnerBuilding && inst.ID == OwnerBuilding->InstID) Object().Destroy();
  });
}

void UIBuildingUpgrading::OnClickFinish() {
  if (OwnerBuilding && OwnerBuilding->FinishUpgradeImmediately(true)) Object().Destroy();
}

// --- working ---

void UIBuildingInWork::Create(Building& owner, int /*product_id*/, const std::string& sprite_name) {
  const bool trains =
      owner.ProtoID == CommonManager::TechnologyProtoID || owner.ProtoID == CommonManager::GodHallProtoID;
  Attach(owner, 150, trains);
  if (UISpriteIcon && trains) UISpriteIcon->SetAtlas("Warrior");
  SetSprite(UISpriteIcon, sprite_name);
  if (!owner.MyInst) return;
  m_total_time = owner.MyInst->GetProduceTime(owner.ProductID());
  ShowRemainTime(owner.MyInst->RemainTime());
}

void UIBuildingInWork::ShowRemainTime(float seconds) {
  SetValue(UISliderTime, Fraction(m_total_time - seconds, m_total_time));
  UIBuildingOverlay::ShowRemainTime(seconds);
  const int whole = std::max(ToInt(seconds), 0);
  if (std::exchange(m_shown_seconds, whole) != whole) ShowTime(UILabelTime, whole);
}
