#pragma once

#include <string>

#include "platform/base/Math.h"

class AvatarInst;
class Building;
class SceneObject;
class UIAvatarItem;
class UIAvatarRecruit;
class UIAvatarUpgrade;
class UIGameBehavier;
class UIWarriorEquipInfo;
class UIWarriorFeedInfo;
class UIWarriorLevelUpConfirm;
class UIWarriorUpgrade;
class UIWarriorUpMain;
struct AvatarData;
struct AvatarType;

// How the screen that presents a new warrior looks.
struct RecruitView {
  bool IsMaskTransparent = false;
  bool ChangeToSpirit = false;  // the tribe had this warrior already, and gets souls instead
};

// Warriors, bosses and the chief.
namespace UIManager {

void TryShowPopBattlePoint();  // when the tribe's total has changed
void ShowCommonPopInfo(const std::string& name, const std::string& info, SceneObject& parent);
void CloseCommonPopInfo();
UIAvatarItem* ShowCommonDragInfo(UIAvatarItem& item_press, AvatarInst& inst, SceneObject* parent, Vec2 screen_pos_press,
                                 Vec2 screen_pos_target);
void CloseCommonDragInfo();
UIWarriorUpMain* ShowWarriorUpMain(Building* building);
UIWarriorUpMain* ShowBossIdolMain(Building* building);
void CloseWarriorMain();
UIWarriorUpgrade* ShowWarriorUpgrade(Building* building, AvatarType type);
UIWarriorUpgrade* ShowWarriorUpgrade(Building* building, UIGameBehavier* owner_ui, AvatarInst& avatar);
UIWarriorUpgrade* ShowWarriorUpgrade(Building* building, UIGameBehavier* owner_ui, const AvatarData& kind);
int AvatarInWarriorUpgrade();  // the id of the record that that panel shows; 0 while it is closed
UIGameBehavier* ShowUIWarriorItemInfo(AvatarInst& avatar, int slot);
UIWarriorEquipInfo* ShowUIWarriorEquipInfo(AvatarInst& avatar, int slot);
UIWarriorFeedInfo* ShowUIWarriorFeedInfo(AvatarInst& avatar);
UIWarriorLevelUpConfirm* ShowUIWarriorLevelUpConfirm(AvatarInst& avatar);
UIGameBehavier* ShowUIAvatarRecycle();
UIAvatarRecruit* ShowUIAvatarRecruit(AvatarInst& avatar, const RecruitView& view);
UIAvatarRecruit* ShowUIAvatarRecruit(int proto_id, const RecruitView& view);
UIAvatarUpgrade* ShowUIAvatarUpdate(AvatarInst& avatar);
UIAvatarUpgrade* ShowWarriorUpStarResult(AvatarInst& avatar);
void ShowPopBattlePoint(int target_point, int last_point);
UIGameBehavier* ShowUIHero();
UIGameBehavier* ShowUIHeroHorseBoard(int horse_id = 0);  // which chooses it, or else the one that the chief rides
UIGameBehavier* ShowUIMyHero();

}  // namespace UIManager
