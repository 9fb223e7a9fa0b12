/*
 * Looks an ID up among the avatars first and then among the buildings. Both ShowChief overloads
 * only find the chief's ID and leave the rest to ShowPortrait. Whenever the result is false, the
 * sprite keeps its former picture.
 */
#include "ui/common/Portraits.h"

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"

// Shows the portrait of an avatar or a building. Returns false if no avatar or building has that ID.
bool ShowPortrait(const Ref<Sprite>& sprite, int proto_id) {
  if (!sprite || proto_id <= 0) return false;
  const ObjectData* avatar = DataBank().AvatarDB.Find(proto_id);
  // An ID found in both tables shows the avatar; the atlas below must come from the same choice.
  const ObjectData* row = avatar ? avatar : DataBank().GetBuildingData(proto_id);
  if (!row) return false;
  sprite->SetAtlas(avatar ? "Warrior" : "Scene");
  sprite->SetSprite(row->Icon);
  return true;
}

bool ShowChief(const Ref<Sprite>& sprite, const TribeInst& tribe) {
  const AvatarInst* chief = tribe.MasterAvatarInst();
  return chief && ShowPortrait(sprite, chief->ProtoID);
}

bool ShowChief(const Ref<Sprite>& sprite, int tribe_proto_id) {
  const TribeData* tribe = tribe_proto_id > 0 ? DataBank().GetTribeData(tribe_proto_id) : nullptr;
  return tribe && ShowPortrait(sprite, tribe->MasterID);
}
