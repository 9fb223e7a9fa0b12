#pragma once

class Building;
class TribeInst;
class UIBattleGroup;
class UICombatList;
class UIGameBehavier;
class UIPKBattleInfo;
class UIPKTargetInfo;

// The formation and the arena.
namespace UIManager {

UIBattleGroup* ShowUIBattleGroup();
UIBattleGroup* ShowUIBattleGroupHero();
UIGameBehavier* ShowUIChallengeBoard(Building* owner);
UIPKTargetInfo* ShowUIPKTargetInfo(UIGameBehavier* owner_ui, TribeInst& tribe);
UIPKBattleInfo* ShowUIPKBattleInfo(UIGameBehavier* owner_ui, int tribe_inst_id);
UICombatList* ShowCombatList();
void CloseMessageList();

}  // namespace UIManager
