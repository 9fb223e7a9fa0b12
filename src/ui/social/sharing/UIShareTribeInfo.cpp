/*
 * Fills the panel from a share whose ProtoID is the enemy's id in the tribe table. Create stores
 * the share, which OnClickBattle needs to start the battle.
 */
#include "ui/social/sharing/UIShareTribeInfo.h"

#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "ui/common/Portraits.h"

COMPONENT(UIShareTribeInfo)

UIShareTribeInfo* UIManager::ShowShareTribeInfo(ShareInst& share) { return Replace<UIShareTribeInfo>(share); }

void UIShareTribeInfo::Create(ShareInst& share_inst) {
  m_share_inst = &share_inst;
  // An id without a row leaves title and description empty, and hides the battle button.
  const TribeData* enemy = DataBank().GetTribeData(share_inst.ProtoID);
  SetText(UILabelTitle, enemy ? enemy->Name : "");
  SetText(UILabelInfo, enemy ? enemy->Info : "");
  SetText(UILabelGrade, share_inst.Grade);
  ShowChief(UISpriteIcon, share_inst.ProtoID);
  SetShown(UIBtnBattle, enemy != nullptr);
}

void UIShareTribeInfo::OnClickBattle() { BattleInfo::Instance().BeginCombatHelpMeTask(*m_share_inst); }
