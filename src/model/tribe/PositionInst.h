#pragma once

#include "model/base/BaseInfo.h"

class AvatarInst;
class PositionInfo;

// One seat of a tribe's formations. An avatar that has left its collection leaves the seat empty.
class PositionInst : public RecordOf<PositionInst, PositionInfo, RecordKind::PositionInst> {
 public:
  int GroupID = 0;  // 0 to 2
  int AvatarInstID = 0;
  int Position = 0;

  AvatarInst* MyAvatarInst() const;
  bool ChangeAvatar(const AvatarInst& avatar_inst);
};

class PositionInfo : public BaseInfo<PositionInst> {
 public:
  static inline Event<PositionInst&, bool /*auto_push*/> OnPositionInstCreated;

  // The ProtoID of a seat.
  static int GetPositionProtoID(bool is_hero, int gid, int position) {
    return position + (is_hero ? 100 : 0) + gid * 10000;
  }
  static PositionInst* GeneratePositionInst(int tribe_inst_id, int gid, int avatar_inst_id, int position,
                                            bool auto_push);
};
