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

// Puts the marker in front of its building, in the middle of the building's width.
void UIBuildingOverlay::Attach(Building& owner, float height, bool has_refund_badge) {
  constexpr int FirstGradeWithoutRefund = 10;  // diamonds that are paid from this grade on are not refunded
  constexpr float InFront = -100;
  OwnerBuilding = owner;
  Object().Position = {owner.BodyRect.x / 2, height, InFront};
  if (UIBtnFinish) UIBtnFinish->Object().SetName("BtnFinish_" + std::to_string(owner.InstID));
  const TribeInst* tribe = AccountInfo::MyTribe();
  SetShown(UISpriteReturnBG, has_refund_badge && tribe && tribe->Grade < FirstGradeWithoutRefund);
}

void UIBuildingOverlay::StartBar(float total_time) {
  constexpr float Width = 200;
  if (ProcessBar) {
    ProcessBar->SetWidth(Width, /*center=*/true);
    ProcessBar->SetTotalTime(total_time);
  }
  Step(0);
}

void UIBuildingOverlay::Step(float) {
  if (!OwnerBuilding || !OwnerBuilding->MyInst) return;
  ShowRemainTime(OwnerBuilding->MyInst->RemainTime());
  // The building's menu and the arrows for moving it appear in the same place as the button.
  const bool is_covered = OwnerBuilding->IsMenuOpen() || OwnerBuilding->CurMoveStep() != Building::MoveStep::None;
  SetShown(UIBtnFinish, !is_covered);
}

void UIBuildingOverlay::ShowRemainTime(float seconds) {
  if (ProcessBar) ProcessBar->UpdateProcessByRemainTime(seconds);
  if (seconds >= 0) SetText(UILabelDiamonds, CommonManager::ConvertTimeToDiamond(seconds));
}

// --- building ---

void UIBuildingInBuild::Create(Building& owner) {
  constexpr float Height = 230;
  Attach(owner, Height, /*has_refund_badge=*/true);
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
  constexpr float Height = 130;
  Attach(owner, Height, /*has_refund_badge=*/true);
  StartBar(owner.MyInst ? owner.MyInst->UpgradeTime() : 0);
  Listen(BuildingInfo::OnBuildingUpgrade, [this](BuildingInst& inst) {
    if (OwnerBuilding && inst.ID == OwnerBuilding->InstID) Object().Destroy();
  });
}

void UIBuildingUpgrading::OnClickFinish() {
  if (OwnerBuilding && OwnerBuilding->FinishUpgradeImmediately(/*manual=*/true)) Object().Destroy();
}

// --- working ---

// Shows the remaining time, and an icon of the product that the building makes or of the avatar that it trains.
void UIBuildingInWork::Create(Building& owner, int /*product_id*/, const std::string& sprite_name) {
  constexpr float Height = 150;
  const bool trains_avatars =
      owner.ProtoID == CommonManager::TechnologyProtoID || owner.ProtoID == CommonManager::GodHallProtoID;
  // The badge says that diamonds are refunded. They are refunded for trainings, but not for products.
  Attach(owner, Height, /*has_refund_badge=*/trains_avatars);
  if (UISpriteIcon && trains_avatars) UISpriteIcon->SetAtlas("Warrior");
  SetSprite(UISpriteIcon, sprite_name);
  if (!owner.MyInst) return;
  m_total_time = owner.MyInst->GetProduceTime(owner.ProductID());
  ShowRemainTime(owner.MyInst->RemainTime());
}

void UIBuildingInWork::ShowRemainTime(float seconds) {
  SetValue(UISliderTime, Fraction(m_total_time - seconds, m_total_time));
  UIBuildingOverlay::ShowRemainTime(seconds);
  const int whole_seconds = std::max(ToInt(seconds), 0);
  if (whole_seconds == m_shown_seconds) return;
  m_shown_seconds = whole_seconds;
  ShowTime(UILabelTime, whole_seconds);
}
