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

// Creates a place in a formation, with an avatar on it.
PositionInst* PositionInfo::GeneratePositionInst(int tribe_inst_id, int gid, int avatar_inst_id, int position,
                                                 bool auto_push) {
  const AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
  if (!avatar) return nullptr;
  const bool is_hero = avatar->Type == AvatarType::Hero;
  PositionInst* place = CreateNew(GetPositionProtoID(is_hero, gid, position), tribe_inst_id);
  place->GroupID = gid;
  place->AvatarInstID = avatar_inst_id;
  place->Position = position;
  place->UpdateToDB();
  UpdateInst(*place);
  OnPositionInstCreated(*place, auto_push);
  return place;
}
