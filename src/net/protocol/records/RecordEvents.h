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

// Raised after the server has sent a record, and the record was added to the model or updated.
struct RecordEvents {
  // `has_all_data` tells whether the server has sent all data of the tribe, not only its buildings and avatars.
  static inline Event<TribeInst&, bool /*has_all_data*/> OnGetTribeInstData;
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
  // The server has sent a record that the client already had. The client's own changes of the record may be lost.
  static inline Event<const BaseInst&> OnOverwritten;
};
