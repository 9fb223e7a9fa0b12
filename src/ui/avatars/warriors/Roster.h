#pragma once

#include <vector>

class AvatarInst;
class UIAvatarItem;
struct AvatarData;
struct AvatarType;

// Whom the panels of the player's warriors and bosses list.
namespace Roster {

std::vector<AvatarInst*> Recruited(AvatarType type);           // in the order in which they came
std::vector<const AvatarData*> NotRecruited(AvatarType type);  // of those that a tribe can have, in the table's order

// "Card_100500", by which a script finds it.
void NameCard(UIAvatarItem& card, int proto_id);

}  // namespace Roster
