#pragma once

#include "model/base/BaseInfo.h"

class AvatarInst;
class PositionInfo;

// One place in a formation of a tribe, and the avatar on it. The place counts as empty if the avatar no longer exists.
class PositionInst : public RecordOf<PositionInst, PositionInfo, RecordKind::PositionInst> {
 public:
  int GroupID = 0;  // the formation, from 0 to 2
  int AvatarInstID = 0;
  int Position = 0;

  AvatarInst* MyAvatarInst() const;
  bool ChangeAvatar(const AvatarInst& avatar_inst);
};

class PositionInfo : public BaseInfo<PositionInst> {
 public:
  static inline Event<PositionInst&, bool /*auto_push*/> OnPositionInstCreated;

  // Returns the ProtoID of a place in a formation (`group_id`). Places are counted separately for heroes and warriors.
  static int GetPositionProtoID(bool is_hero, int group_id, int position) {
    return position + (is_hero ? 100 : 0) + group_id * 10000;
  }
  static PositionInst* GeneratePositionInst(int tribe_inst_id, int group_id, int avatar_inst_id, int position);
};
