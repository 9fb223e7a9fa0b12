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

// What the cards and the panels of avatars all ask and say.
namespace Cards {

// From this evolution on a warrior's slots hold equipment instead of items.
constexpr int EquipmentLevel = 12;
// What stars and items raise.
constexpr AttribType FightingAttribs[] = {AttribType::HP, AttribType::AttPhysx, AttribType::AttMagic,
                                          AttribType::DefPhysx, AttribType::DefMagic};

void ChangeSkill(AvatarInst& avatar, int slot, int skill_id);  // here and on the server; skill 0 empties the slot

// Has the owner refreshed, once a frame at most, when the server has sent the tribe or some of its stock.
void FollowServer(Component& owner, std::function<void()> refresh);

std::string ProductName(int product_id);  // "" for one that no table knows
std::string PriceName(int avatar_id);     // of what is collected to recruit him
// Which grade the tribe lacks for what is done on that tab of the hero; "" when it has it.
std::string LockOfHeroTab(std::string_view prefab_name);

// 0 for all but warriors with a product row.
int QualityOf(const AvatarData& row);
std::string FrameOfQuality(int quality);  // the name of its sprite

std::string NextStarStage(const AvatarInst& avatar);  // rebirth and star
bool HasExpForGrade(const AvatarInst& avatar);        // the stock would raise him
float DamagePerSecond(float attack, const AvatarInst& avatar);
EquipInst* PieceInSlot(const AvatarInst& warrior, int slot);  // null below EquipmentLevel

// Three stars make a tier, which has a sprite of its own; step 0 is the first star of the first.
void ShowStarsOfTier(const std::vector<Ref<Sprite>>& stars, int step);

}  // namespace Cards
