#pragma once

#include "model/base/PayWith.h"
#include "world/production/WorkingBuilding.h"

class AvatarInst;

// The training ground, where avatars are upgraded and evolved. During an upgrade that takes time, ProductID of the
// building's record is the ID of the avatar's record.
class BuildingTechnology : public WorkingBuilding {
 public:
  AvatarInst* MyAvatarInst() const;  // the avatar that is being upgraded, or null
  void ShowUIOperation() override;

 protected:
  void RegDelegates() override;
  void OnStartInHome() override;
  virtual void ShowUIInWork();
  virtual void CloseUIInWork() { CloseWorkMarker(); }

 private:
  void OnClickInHome() override;

  bool IsTrainedHere(const AvatarInst* avatar) const;
  void CancelTraining(AvatarInst& avatar);
  void OnAvatarInstStartUpgrading(AvatarInst* avatar, PayWith pay_with, bool succeeded);
  void OnAvatarInstStartEvolutionData(int avatar_inst_id, bool succeeded);
  void OnTrainingFinished(const AvatarInst* avatar, std::string_view text_key);
  void ShowWork(bool is_working);

  AvatarType MyWarriorType = AvatarType::Warrior;

  FIELDS(BuildingTechnology, MyWarriorType)
};
