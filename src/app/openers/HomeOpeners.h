/*
 * Declares functions that show and close panels about the tribe, naming the panel and model
 * classes without defining them, so a caller that uses a returned panel must include that panel's
 * own header.
 */
#pragma once

#include "data/ProductStack.h"

class AvatarInst;
class MissionInst;
class SceneObject;
class TribeInst;
class UIGameBehavier;
class UITribeCheckIn;
class UITribePowerInfo;
class UITribeTips;
// A declaration may take an incomplete type by value, but whoever calls ShowPopMoneyTips needs the
// full definition.
struct ProductType;

// Opens the panels about the tribe's possessions, grade and rewards.
namespace UIManager {

UITribeTips* ShowPopTribeTips(TribeInst& tribe, SceneObject* parent);
void ShowPopMoneyTips(SceneObject* parent, TribeInst& tribe, ProductType type);
void ClearPopMoneyTips();
UITribePowerInfo* ShowAvatarPowerInfo(AvatarInst& avatar);
UITribeCheckIn* ShowUICheckInBoard();
void CloseUICheckInBoard();
void ShowPopGetReward(const ProductStacks& products);
UIGameBehavier* ShowUIGetRewardEgg(const ProductStacks& products, int hammer_id, bool group, int breaks = 1);
void CloseUIGetReward();
void ShowPopMainMissionAchieved(MissionInst& mission);
void ShowPopTribeUpgrade(int old_grade, int new_grade);

}  // namespace UIManager
