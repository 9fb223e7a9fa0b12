#pragma once

#include <vector>

class AvatarInst;
class UIAvatarItem;
struct AvatarData;
struct AvatarType;

// Finds the avatars for the panels that list the tribe's warriors or bosses.
namespace Roster {

std::vector<AvatarInst*> Recruited(AvatarType type);           // the tribe's avatars
std::vector<const AvatarData*> NotRecruited(AvatarType type);  // rows of avatars that the tribe could still recruit

// Names the card's object after the avatar's row, such as "Card_100500", so that scripts and tests can find the card.
void NameCard(UIAvatarItem& card, int proto_id);

}  // namespace Roster
