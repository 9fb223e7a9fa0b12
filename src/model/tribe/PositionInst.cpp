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

PositionInst* PositionInfo::GeneratePositionInst(int tribe_inst_id, int gid, int avatar_inst_id, int position,
                                                 bool auto_push) {
  const AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
  if (!avatar) return nullptr;
  const bool is_hero = avatar->Type == AvatarType::Hero;
  PositionInst* seat = CreateNew(GetPositionProtoID(is_hero, gid, position), tribe_inst_id);
  seat->GroupID = gid;
  seat->AvatarInstID = avatar_inst_id;
  seat->Position = position;
  seat->UpdateToDB();
  UpdateInst(*seat);
  OnPositionInstCreated(*seat, auto_push);
  return seat;
}
