/*
 * Works out what avatar cards and panels show: names, prices, frames, stars, locks and equipment.
 * The lookups combine rows of the data bank with the state of an avatar or of the player's tribe,
 * and answer with an empty text, 0 or null where nothing fits. Two functions go further: one
 * changes a skill slot and reports it to the server, the other ties a refresh to incoming records.
 */
#include "ui/common/cards/CardRules.h"

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/records/RecordEvents.h"

void Cards::ChangeSkill(AvatarInst& avatar, int slot, int skill_id) {
  // The order matters: if nothing can be sent, the client's record stays untouched, and a change
  // that the record refuses is not sent.
  if (!CanSend() || !avatar.ChangeSkill(slot, skill_id)) return;
  AvatarMessages::SubmitAvatarChangeSkill(avatar.ID, slot, skill_id);
}

void Cards::RefreshAfterReplies(Component& owner, std::function<void()> refresh) {
  // Refreshes only once, even if the client receives several records in the same frame.
  const auto refresh_soon = [&owner, refresh = std::move(refresh), next_refresh = std::make_shared<TimedCall>()] {
    // Each listener holds its own copy of this lambda, but the copies share one TimedCall, so a
    // tribe record and a storage record in the same frame lead to a single refresh.
    if (!next_refresh->IsPending()) *next_refresh = owner.After(0, refresh);
  };
  owner.Listen(RecordEvents::OnGetTribeInstData, refresh_soon);
  owner.Listen(BuildingMessages::OnGetStorageInstData, refresh_soon);
}

std::string Cards::ProductName(int product_id) {
  const ProductData* product = DataBank().GetProductData(product_id);
  return product ? product->Name : "";
}

std::string Cards::PriceName(int avatar_id) {
  const ProductData* avatar = DataBank().GetProductData(avatar_id);
  // Takes two lookups: the avatar's own product row gives the id of its price, whose row then has
  // the name.
  const ProductData* price = avatar ? DataBank().GetProductData(avatar->ResourceID1) : nullptr;
  if (!price) return "";
  // A spirit's full name contains the warrior's name, which is left out here.
  return price->MyType() == ProductType::Spirit ? Texts::Get("Spirit") : price->Name;
}

std::string Cards::LockOfHeroTab(std::string_view prefab_name) {
  const PromotionData* tab = DataBank().GetPromotionDataByTypeAndName(PromotionType::Hero, prefab_name);
  // A tab without a row needs only grade 1. As long as there is no tribe, the tab counts as locked
  // even then.
  const int need = tab ? tab->TribeGrade : 1;
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (tribe && tribe->Grade >= need) return "";
  return FormatText(Texts::Get("TaskLockedByHomeGrade"), Texts::Get("Tribe"), need);
}

int Cards::QualityOf(const AvatarData& row) {
  const ProductData* product = row.Type == AvatarType::Warrior ? DataBank().GetProductData(row.ID) : nullptr;
  return product ? product->BuildingGrade : 0;
}

std::string Cards::FrameOfQuality(int quality) {
  return "BG_" + std::string(Common::GetColorDataByLevel(quality).Name());
}

// Returns the stage that the avatar reaches with its next star. "2转3" means two rebirths and three stars.
std::string Cards::NextStarStage(const AvatarInst& avatar) {
  // A full row of stars starts the next rebirth with one star: rebirth 2 with MaxStars gives
  // "3转1".
  if (avatar.Stars == AvatarInst::MaxStars) return FormatText("{0}转1", AddSaturating(avatar.Age, 1));
  return FormatText("{0}转{1}", avatar.Age, AddSaturating(avatar.Stars, 1));
}

bool Cards::HasExpForGrade(const AvatarInst& avatar) {
  return avatar.CanUpgrade(PayWith::Goods) &&
         !avatar.TryGetTargetLevelAndCostDic(DataBank().GetProductsByType(ProductType::Soul)).empty();
}

// CurAttSpeed counts per minute, hence the 60: attack 50 at speed 90 gives 75.
float Cards::DamagePerSecond(float attack, const AvatarInst& avatar) { return attack * avatar.CurAttSpeed() / 60; }

EquipInst* Cards::PieceInSlot(const AvatarInst& warrior, int slot) {
  const bool wears_pieces = warrior.Type == AvatarType::Warrior && warrior.Level >= EquipmentLevel;
  return wears_pieces ? warrior.PieceInSlot(slot) : nullptr;
}

void Cards::ShowStarsOfTier(const std::vector<Ref<Sprite>>& stars, int step) {
  constexpr int StarsOfTier = 3;
  // Step 4, for example, is in tier 1 and shows 4 % 3 + 1 = 2 stars with the sprite "star1".
  const int tier = step / StarsOfTier;
  for (const Ref<Sprite>& star : stars) SetSprite(star, tier == 0 ? "star" : FormatText("star{0}", tier));
  ShowStars(stars, step % StarsOfTier + 1);
}
