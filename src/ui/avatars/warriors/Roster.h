#pragma once

#include <vector>

class AvatarInst;
class UIAvatarItem;
struct AvatarData;
struct AvatarType;

// Finds the avatars for the panels that list the tribe's warriors or bosses.
namespace Roster {

// Returns the avatars of this type in the player's tribe.
std::vector<AvatarInst*> Recruited(AvatarType type);

// Returns the table rows of the avatars of this type that the player's tribe could still recruit.
std::vector<const AvatarData*> NotRecruited(AvatarType type);

// Names the card's object after the id of the avatar's table row (proto_id), such as "Card_100500", so that scripts and
// tests can find the card.
void NameCard(UIAvatarItem& card, int proto_id);

}  // namespace Roster
