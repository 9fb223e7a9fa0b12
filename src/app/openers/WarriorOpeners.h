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

// How the screen that presents a new avatar looks.
struct RecruitView {
  bool IsMaskTransparent = false;
  bool ChangeToSpirit = false;  // the tribe had this warrior already, and gets goods instead, usually spirits
};

// Opens the panels for warriors, bosses and the chief, and shows small pop-ups.
namespace UIManager {

void TryShowPopBattlePoint();  // shows the battle points of the tribe if they have changed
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
int AvatarInWarriorUpgrade();  // the id of the recruited avatar that UIWarriorUpgrade shows; 0 if there is none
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
UIGameBehavier* ShowUIHeroHorseBoard(int horse_id = 0);  // selects that horse, or with 0 the one that the chief rides
UIGameBehavier* ShowUIMyHero();

}  // namespace UIManager
