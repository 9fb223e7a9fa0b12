#pragma once

#include "platform/base/Event.h"

class ActivityInst;
class AvatarInst;
class BaseInst;
class BoxInst;
class BuildingInst;
class EquipInst;
class GroupInst;
class MemberInst;
class MissionInst;
class OrderInst;
class ShareInst;
class TaskInst;
class TribeInst;

// A server has sent a record: it is in the model now, new or changed.
struct RecordEvents {
  static inline Event<TribeInst&, bool /*total_datas*/> OnGetTribeInstData;
  static inline Event<BuildingInst&> OnGetBuildingInstData;
  static inline Event<BoxInst&> OnGetBoxInstData;
  static inline Event<OrderInst&> OnGetOrderInstData;
  static inline Event<AvatarInst&> OnGetAvatarInstData;
  static inline Event<EquipInst&> OnGetEquipInstData;
  static inline Event<GroupInst&> OnGetGroupInstData;
  static inline Event<MemberInst&> OnGetMemberInstData;
  static inline Event<TaskInst&> OnGetTaskInstData;
  static inline Event<MissionInst&> OnGetMissionInstData;
  static inline Event<ActivityInst&> OnGetActivityInstBossTaskData;
  static inline Event<ActivityInst&> OnGetActivityInstData;
  static inline Event<ShareInst&> OnGetShareInstData;
  // A record of any kind that was there before: what the model had booked in it may be gone.
  static inline Event<const BaseInst&> OnOverwritten;
};
