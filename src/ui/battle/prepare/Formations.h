#pragma once

#include <vector>

#include "platform/ui/Ui.h"

class AvatarInst;
class TribeInst;

// Functions for panels that show the formations of a tribe.
namespace Formations {

std::vector<AvatarInst*> WarriorsOfGroup(const TribeInst& tribe, int group_id);
// The warriors that a tribe sends into battle. If the server has not sent which formation the tribe uses, returns the
// first formation that has warriors.
std::vector<AvatarInst*> LineUp(const TribeInst& tribe);
int BattlePoint(const std::vector<AvatarInst*>& avatars);  // the total strength of the avatars

// Shows how much food the chief can store in a battle, and how much he gains per second.
void ShowFood(const Ref<Label>& most, const Ref<Label>& growth, const TribeInst& tribe);

}  // namespace Formations
