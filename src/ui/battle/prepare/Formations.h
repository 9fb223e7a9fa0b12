#pragma once

#include <vector>

#include "platform/ui/Ui.h"

class AvatarInst;
class TribeInst;

// What the panels tell of a tribe's formations.
namespace Formations {

std::vector<AvatarInst*> WarriorsOfGroup(const TribeInst& tribe, int group_id);
// Those who fight for it. Of a tribe that is known only in part, the first group that has any.
std::vector<AvatarInst*> LineUp(const TribeInst& tribe);
int BattlePoint(const std::vector<AvatarInst*>& avatars);

// How much food the chief can hold in a battle, and how fast it grows.
void ShowFood(const Ref<Label>& most, const Ref<Label>& growth, const TribeInst& tribe);

}  // namespace Formations
