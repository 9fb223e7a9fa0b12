#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"

namespace {

// The first gain of its kind makes a record here. Left beside the one that the server tells of, it would hide that.
void ForgetOwnCount(const AvatarInst& avatar, const AttribInst& told) {
  for (AttribInst* each : avatar.GetRelateObjListByProtoID<AttribInst>(told.ProtoID)) {
    if (each->IsLocal) AttribInfo::RemoveInst(*each, true);
  }
}

}  // namespace

template <class Wire>
void Transfer(Wire& wire, AvatarInst& avatar) {
  TransferHead(wire, avatar);
  wire(avatar.Name, avatar.Age, avatar.Grade, avatar.Exp, avatar.AttType, avatar.Friendship, avatar.HorseInstID,
       avatar.HouseInstID, avatar.CurBuildingInstID, avatar.CreateTimeOA, avatar.StartWorkTimeOA, avatar.IsUpgrading,
       avatar.StartUpgradeTimeOA, avatar.IsEvoluting, avatar.StartEvoTimeOA, avatar.GrowthExpAttrib0, avatar.Point,
       avatar.ProducedCount, avatar.PointGrowthAttribs, avatar.AttribGrowthExps, avatar.AttribGrowthPoint, avatar.Stars,
       avatar.Level);
  wire.Property(avatar, &AvatarInst::RemainTime, &AvatarInst::SetRemainTime);
  wire(avatar.Power);
  wire.Property(avatar, &AvatarInst::RemainRecoverPowerTime, &AvatarInst::SetRemainRecoverPowerTime);
  wire(avatar.MySkillIDs, avatar.CurSkillIDs);
  wire.UnlessEmpty(avatar.SkillGrades);
  wire.UnlessEmpty(avatar.ProductIDs);
  wire.Register(avatar);
  wire.template Children<EquipInst>(avatar);
  wire.template Children<AttribInst>(avatar, [&avatar](const AttribInst& told) { ForgetOwnCount(avatar, told); });
  if constexpr (Wire::IsReading) avatar.Convert1stTo2ndAttribs();
  wire.Raise(RecordEvents::OnGetAvatarInstData, avatar);
}
TRANSFERS(AvatarInst)

template <class Wire>
void Transfer(Wire& wire, EquipInst& equip) {
  TransferHead(wire, equip);
  wire(equip.Grade, equip.RoleInstID);
  wire.Register(equip);
  wire.Raise(RecordEvents::OnGetEquipInstData, equip);
}
TRANSFERS(EquipInst)

template <class Wire>
void Transfer(Wire& wire, AttribInst& attribute) {
  TransferHead(wire, attribute);
  wire(attribute.RoleInstID, attribute.AttValue);
  wire.Register(attribute);
}
TRANSFERS(AttribInst)
