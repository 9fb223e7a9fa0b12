#include "battle/BattleInfo.h"

#include "app/network/CommonNetwork.h"

BattleInfo& BattleInfo::Instance() {
  static auto* instance = new BattleInfo;  // never destroyed: it may hold records to the end
  return *instance;
}

BattleInfo::BattleInfo() { Listen(CommonNetwork::OnReturnToLogin, &BattleInfo::Initial); }

void BattleInfo::Initial() {
  TribeInstID = TargetTribeInstID = FinishStars = TargetID = 0;
  CurCombatInst = nullptr;
  CurCombatType = CombatType::None;
  IsReplay = false;
}

void BattleInfo::LoadScene(const std::string& name, bool need_update_datas) {
  int tribe = 0;
  if (need_update_datas && CurCombatInst) {
    tribe = IsReplay ? CurCombatInst->TargetTribeInstID : CurCombatInst->TribeInstID;
  }
  SceneChange::LoadScene(name, tribe);
}
