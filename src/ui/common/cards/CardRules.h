#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "data/rows/ObjectData.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class EquipInst;
struct AvatarData;

// Rules and texts that the cards and panels about avatars share.
namespace Cards {

// From level 12 on, a warrior's slots hold equipment instead of items. His level is the number of his evolutions.
constexpr int EquipmentLevel = 12;
constexpr AttribType FightingAttribs[] = {AttribType::HP, AttribType::AttPhysx, AttribType::AttMagic,
                                          AttribType::DefPhysx, AttribType::DefMagic};

// Puts a skill into one of the avatar's skill slots: changes the client's record, and sends the change to the server.
// Skill 0 empties the slot.
void ChangeSkill(AvatarInst& avatar, int slot, int skill_id);

// Until `owner` is destroyed, calls `refresh` whenever tribes or goods have arrived from the server.
void RefreshAfterReplies(Component& owner, std::function<void()> refresh);

std::string ProductName(int product_id);  // "" if there is no product with that id
std::string PriceName(int avatar_id);     // the name of the goods that the player collects to recruit that avatar
// Says which grade the tribe needs for the tab `prefab_name` of the hero panel. Returns "" if the tab is unlocked.
std::string LockOfHeroTab(std::string_view prefab_name);

int QualityOf(const AvatarData& row);     // decides the colours of a warrior's card; 0 for heroes, bosses and enemies
std::string FrameOfQuality(int quality);  // the sprite for the frame around a warrior's icon

std::string NextStarStage(const AvatarInst& avatar);  // such as "2转3": rebirth 2, star 3
// True only if the tribe has enough souls (items that give experience) to raise the avatar's grade.
bool HasExpForGrade(const AvatarInst& avatar);
float DamagePerSecond(float attack, const AvatarInst& avatar);
// Returns the equipment in a warrior's slot. Returns null if there is none, as for all warriors whose level is below
// EquipmentLevel.
EquipInst* PieceInSlot(const AvatarInst& warrior, int slot);

// Shows an evolution step as stars: one for step 0, three for step 2, then one of another colour for step 3.
void ShowStarsOfTier(const std::vector<Ref<Sprite>>& stars, int step);

}  // namespace Cards
