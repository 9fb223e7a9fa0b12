#pragma once

#include <vector>

#include "platform/ui/Ui.h"

class AvatarInst;
class TribeInst;

// What several panels show of a tribe's formations.
namespace Formations {

std::vector<AvatarInst*> WarriorsOfGroup(const TribeInst& tribe, int group_id);
// The warriors that fight for a tribe. If the server has not told which of its groups does, the first one that has
// warriors.
std::vector<AvatarInst*> LineUp(const TribeInst& tribe);
int BattlePoint(const std::vector<AvatarInst*>& avatars);  // their strength, as one number

// Shows how much food the chief can store in a battle, and how much he gains per second.
void ShowFood(const Ref<Label>& most, const Ref<Label>& growth, const TribeInst& tribe);

}  // namespace Formations
