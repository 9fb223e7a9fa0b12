#include "model/tribe/PositionInst.h"

#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"

AvatarInst* PositionInst::MyAvatarInst() const { return AvatarInfo::GetInst(AvatarInstID); }

bool PositionInst::ChangeAvatar(const AvatarInst& avatar_inst) {
  if (avatar_inst.TribeInstID != TribeInstID) return false;
  AvatarInstID = avatar_inst.ID;
  UpdateToDB();
  return true;
}

// Creates a place in a formation (`group_id`), with an avatar on it. Returns null if there is no such avatar.
PositionInst* PositionInfo::GeneratePositionInst(int tribe_inst_id, int group_id, int avatar_inst_id, int position) {
  const AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
  if (!avatar) return nullptr;
  const bool is_hero = avatar->Type == AvatarType::Hero;
  PositionInst* place = CreateNew(GetPositionProtoID(is_hero, group_id, position), tribe_inst_id);
  place->GroupID = group_id;
  place->AvatarInstID = avatar_inst_id;
  place->Position = position;
  place->UpdateToDB();
  UpdateInst(*place);
  OnPositionInstCreated(*place, /*auto_push=*/false);  // auto_push has no effect
  return place;
}
