/*
 * Controls and shows the training of one type of avatar in a building. At the start it resumes or
 * cancels the trainings found in the tribe's records; afterwards the server's messages on upgrades
 * and evolutions drive it, and their handlers switch the display through ShowWork. The building's
 * ProductID ties this together: it holds the ID of the trainee's record, and is set to 0 if the
 * start finds no trainee.
 */
#include "world/production/BuildingTechnology.h"

#include "app/Common.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Texts.h"
#include "platform/ui/widgets/Label.h"

COMPONENT(BuildingTechnology)

void BuildingTechnology::RegDelegates() {
  Building::RegDelegates();
  Listen(AvatarMessages::OnAvatarStartUpgradeData, &BuildingTechnology::OnAvatarInstStartUpgrading);
  Listen(AvatarMessages::OnAvatarInstStartEvolutionData, &BuildingTechnology::OnAvatarInstStartEvolutionData);
  Listen(AvatarMessages::OnAvatarInstFinishUpgradeData,
         [this](bool, AvatarInst* avatar) { OnTrainingFinished(avatar, "AvatarUpgrade"); });
  Listen(AvatarMessages::OnAvatarInstFinishEvolutionData,
         [this](bool, AvatarInst* avatar) { OnTrainingFinished(avatar, "AvatarEvolution"); });
}

AvatarInst* BuildingTechnology::MyAvatarInst() const { return AvatarInfo::GetInst(ProductID()); }

// The handlers of the messages use this to skip avatars of another type or tribe. Null gives
// false, so the result of a failed lookup by ID can be passed in directly.
bool BuildingTechnology::IsTrainedHere(const AvatarInst* avatar) const {
  return avatar && avatar->MyType() == MyWarriorType && avatar->Permanent && avatar->TribeInstID == MyInst->TribeInstID;
}

// Continues the training of the avatar that ProductID refers to, and cancels that of all others.
void BuildingTechnology::OnStartInHome() {
  if (!Common::CheckCurrentMyTribe() || !MyTribe()) return;
  if (MyInst->BindFighterInstID > 0) {  // a building that trains avatars must not have a guard
    MyInst->ChangeBindFighterID(0);
    BuildingMessages::SubmitBuildingChangeFrighter(InstID, 0);
  }
  bool is_busy = false;
  for (AvatarInst* each : MyTribe()->AvatarInstList()) {
    const bool is_in_training = each->IsUpgrading || each->IsEvoluting;
    if (each->MyType() != MyWarriorType || !is_in_training) continue;
    // With ProductID 7 and avatars 5 and 7 in training, 5 is cancelled and 7 keeps the building
    // busy.
    const bool is_own_trainee = each->ID == ProductID();
    if (is_own_trainee) {
      is_busy = true;
    } else {
      CancelTraining(*each);
    }
  }
  ShowWork(is_busy);
  if (!is_busy) ChangeCurProductID(0);
}

void BuildingTechnology::CancelTraining(AvatarInst& avatar) {
  const int trainee = ProductID();  // CancelUpgrading also resets the ProductID of the building
  if (avatar.IsUpgrading && avatar.CancelUpgrading()) AvatarMessages::SubmitCancelAvatarInstUpgrading(avatar.ID);
  if (avatar.IsEvoluting && avatar.CancelEvoluting()) AvatarMessages::SubmitCancelAvatarInstEvoluting(avatar.ID);
  // Without this, cancelling avatar 5 would clear the ID 7, and the loop in OnStartInHome would
  // then cancel avatar 7 as well.
  MyInst->ChangeProductID(trainee);
}

void BuildingTechnology::OnAvatarInstStartUpgrading(AvatarInst* avatar, PayWith, bool succeeded) {
  if (!IsTrainedHere(avatar)) return;
  if (!succeeded) {
    // Takes the upgrade back in the local record only. The server has refused it, so no cancel
    // message is sent, unlike in CancelTraining.
    avatar->CancelUpgrading();
  } else if (avatar->IsUpgrading) {
    ShowWork(true);
  }
}

void BuildingTechnology::OnAvatarInstStartEvolutionData(int avatar_inst_id, bool succeeded) {
  AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
  if (!IsTrainedHere(avatar)) return;
  if (!succeeded) {
    avatar->CancelEvoluting();
  } else if (avatar->IsEvoluting) {
    ShowWork(true);
  }
}

void BuildingTechnology::OnTrainingFinished(const AvatarInst* avatar, std::string_view text_key) {
  if (!IsTrainedHere(avatar)) return;
  ShowWork(false);
  Announce(EscapeMarkup(avatar->Name) + Texts::Get(text_key));
  PlayEffectFinishWork();
}

// A repeated call leaves the marker as it is: ShowWorkMarker keeps an existing one, and
// CloseWorkMarker does nothing without one.
void BuildingTechnology::ShowWork(bool is_working) {
  if (is_working) {
    PlayEffectWorking();
    ShowUIInWork();
  } else {
    CloseEffectWorking();
    CloseUIInWork();
  }
}

void BuildingTechnology::ShowUIInWork() {
  // The trainee is found through ProductID, so the ID must be set before ShowWork(true). Without a
  // record or a table row, no marker appears.
  const AvatarInst* trainee = MyAvatarInst();
  if (trainee && trainee->MyData()) ShowWorkMarker(trainee->ID, trainee->MyData()->Icon);
}

void BuildingTechnology::OnClickInHome() {
  if (Common::CheckCurrentMyTribe()) {
    ShowUIOperation();
  } else {
    FocusCamera();
  }
}

// Opens the panel for refining warriors if the player has a refine stone, and otherwise the list of warriors.
void BuildingTechnology::ShowUIOperation() {
  FocusCamera();
  if (AccountInfo::MyStock(CommonManager::RefineStoneProductID) > 0) {
    m_cur_ui_obj = UIManager::ShowUIAvatarRecycle();
  } else {
    UIManager::ShowWarriorUpMain(this);
  }
}
