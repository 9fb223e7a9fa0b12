#pragma once

class Building;
class TribeInst;
class UIBattleGroup;
class UICombatList;
class UIGameBehavier;
class UIPKBattleInfo;
class UIPKTargetInfo;

// Opens the panels for the formation of the warriors, for the arena, and for the reports of attacks.
namespace UIManager {

UIBattleGroup* ShowUIBattleGroup();
UIBattleGroup* ShowUIBattleGroupHero();
UIGameBehavier* ShowUIChallengeBoard(Building* owner);
UIPKTargetInfo* ShowUIPKTargetInfo(TribeInst& tribe);
UIPKBattleInfo* ShowUIPKBattleInfo(int tribe_inst_id);
UICombatList* ShowCombatList();
void CloseMessageList();

}  // namespace UIManager
