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

constexpr int EquipmentLevel = 12;  // from this level on, the slots of a warrior hold equipment instead of items
constexpr AttribType FightingAttribs[] = {AttribType::HP, AttribType::AttPhysx, AttribType::AttMagic,
                                          AttribType::DefPhysx, AttribType::DefMagic};

// Puts the skill into the slot, in the model and on the server. Skill 0 empties the slot.
void ChangeSkill(AvatarInst& avatar, int slot, int skill_id);

// Calls `refresh` soon after the server has sent a tribe or goods, until `owner` is destroyed.
void RefreshAfterReplies(Component& owner, std::function<void()> refresh);

std::string ProductName(int product_id);  // "" if there is no product with that id
std::string PriceName(int avatar_id);     // the name of the goods that the player collects to recruit that avatar
// Says which grade the tribe needs for the tab `prefab_name` of the hero panel. Returns "" if the tab is unlocked.
std::string LockOfHeroTab(std::string_view prefab_name);

int QualityOf(const AvatarData& row);     // decides the colours of a warrior's card; 0 for heroes and bosses
std::string FrameOfQuality(int quality);  // the name of the picture frame for that quality

std::string NextStarStage(const AvatarInst& avatar);  // such as "2转3": rebirth 2, star 3
// Whether the player can upgrade the avatar with the souls in stock. They must pay for a whole grade: experience that
// the avatar already has does not count. Always false for heroes.
bool HasExpForGrade(const AvatarInst& avatar);
float DamagePerSecond(float attack, const AvatarInst& avatar);
EquipInst* PieceInSlot(const AvatarInst& warrior, int slot);  // the equipment there; null below EquipmentLevel

// Shows how often a skill or a piece of equipment has evolved. Steps 0, 1 and 2 are shown as one, two and three stars,
// steps 3, 4 and 5 as one, two and three stars of another colour, and so on.
void ShowStarsOfTier(const std::vector<Ref<Sprite>>& stars, int step);

}  // namespace Cards
