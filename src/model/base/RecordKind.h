#pragma once

#include "platform/base/Enum.h"

// The kinds of records. Each is named after its class.
ENUM(RecordKind, TribeInst, StorageInst, DiamondInst, GoodsInst, GachaInst, OnlineInst, MissionInst, ActivityInst,
     ThroneInst, OrderInst, IslandInst, BoxInst, PlayerInst, AvatarInst, EquipInst, AttribInst, PositionInst, GroupInst,
     MemberInst, CombatInst, ActionInst, BuildingInst, QueueInst, TaskInst, TemplateInst, MailInst, MessageInst,
     FriendInst, FansInst, ShareInst)
