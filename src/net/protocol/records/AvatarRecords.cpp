#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"

namespace {

// Removes the client's own record of an attribute when the server's record of the same attribute arrives. The client
// creates such records when an attribute is raised for the first time. They would hide the server's record.
void RemoveLocalCopies(const AvatarInst& avatar, const AttribInst& from_server) {
  for (AttribInst* each : avatar.GetRelateObjListByProtoID<AttribInst>(from_server.ProtoID)) {
    if (each->IsLocal) AttribInfo::RemoveInst(*each, true);
  }
}

}  // namespace

// Reads or writes an avatar with its equipment and the attributes that were raised.
template <class Wire>
void ReadOrWrite(Wire& wire, AvatarInst& avatar) {
  ReadOrWriteHead(wire, avatar);
  wire(avatar.Name, avatar.Age, avatar.Grade, avatar.Exp, avatar.AttType, avatar.Friendship, avatar.HorseInstID,
       avatar.HouseInstID, avatar.CurBuildingInstID, avatar.CreateTimeOA, avatar.StartWorkTimeOA, avatar.IsUpgrading,
       avatar.StartUpgradeTimeOA, avatar.IsEvoluting, avatar.StartEvoTimeOA, avatar.GrowthExpAttrib0, avatar.Point,
       avatar.ProducedCount, avatar.PointGrowthAttribs, avatar.AttribGrowthExps, avatar.AttribGrowthPoint, avatar.Stars,
       avatar.Level);
  wire.Property(avatar, &AvatarInst::RemainTime, &AvatarInst::SetRemainTime);
  wire(avatar.Power);
  wire.Property(avatar, &AvatarInst::RemainRecoverPowerTime, &AvatarInst::SetRemainRecoverPowerTime);
  wire(avatar.MySkillIDs, avatar.CurSkillIDs);
  wire.KeepIfEmpty(avatar.SkillGrades);
  wire.KeepIfEmpty(avatar.ProductIDs);
  wire.AddToCollection(avatar);
  wire.template Children<EquipInst>(avatar);
  wire.template Children<AttribInst>(avatar,
                                     [&avatar](const AttribInst& attribute) { RemoveLocalCopies(avatar, attribute); });
  if constexpr (Wire::IsReading) avatar.Convert1stTo2ndAttribs();
  wire.RaiseAfterReading(RecordEvents::OnGetAvatarInstData, avatar);
}
INSTANTIATE_READ_OR_WRITE(AvatarInst)

template <class Wire>
void ReadOrWrite(Wire& wire, EquipInst& equip) {
  ReadOrWriteHead(wire, equip);
  wire(equip.Grade, equip.RoleInstID);
  wire.AddToCollection(equip);
  wire.RaiseAfterReading(RecordEvents::OnGetEquipInstData, equip);
}
INSTANTIATE_READ_OR_WRITE(EquipInst)

template <class Wire>
void ReadOrWrite(Wire& wire, AttribInst& attribute) {
  ReadOrWriteHead(wire, attribute);
  wire(attribute.RoleInstID, attribute.AttValue);
  wire.AddToCollection(attribute);
}
INSTANTIATE_READ_OR_WRITE(AttribInst)
