#pragma once

#include <vector>

class AvatarInst;
class UIAvatarItem;
struct AvatarData;
struct AvatarType;

// Finds the avatars for the panels that list the tribe's warriors or bosses.
namespace Roster {

std::vector<AvatarInst*> Recruited(AvatarType type);           // those in the tribe, in the order in which they joined
std::vector<const AvatarData*> NotRecruited(AvatarType type);  // the rows of those that the tribe could still recruit

void NameCard(UIAvatarItem& card, int proto_id);  // gives it a name like "Card_100500", which scripts and tests use

}  // namespace Roster
