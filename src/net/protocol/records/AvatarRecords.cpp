#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"

namespace {

// When an attribute is raised for the first time, the client creates a record of its own. Removes this record when the
// server's arrives, because it would hide the server's.
void RemoveLocalCopies(const AvatarInst& avatar, const AttribInst& from_server) {
  for (AttribInst* each : avatar.GetRelateObjListByProtoID<AttribInst>(from_server.ProtoID)) {
    if (each->IsLocal) AttribInfo::RemoveInst(*each, true);
  }
}

}  // namespace

// Reads or writes an avatar with its equipment and the attributes that were raised.
template <class Wire>
void ReadOrWrite(Wire& wire, AvatarInst& avatar) {
  ReadOrWriteCommonFields(wire, avatar);
  wire.Fields(avatar.Name, avatar.Age, avatar.Grade, avatar.Exp, avatar.AttType, avatar.Friendship, avatar.HorseInstID,
              avatar.HouseInstID, avatar.CurBuildingInstID, avatar.CreateTimeOA, avatar.StartWorkTimeOA,
              avatar.IsUpgrading, avatar.StartUpgradeTimeOA, avatar.IsEvoluting, avatar.StartEvoTimeOA,
              avatar.GrowthExpAttrib0, avatar.Point, avatar.ProducedCount, avatar.PointGrowthAttribs,
              avatar.AttribGrowthExps, avatar.AttribGrowthPoint, avatar.Stars, avatar.Level);
  wire.Property(avatar, &AvatarInst::RemainTime, &AvatarInst::SetRemainTime);
  wire.Fields(avatar.Power);
  wire.Property(avatar, &AvatarInst::RemainRecoverPowerTime, &AvatarInst::SetRemainRecoverPowerTime);
  wire.Fields(avatar.MySkillIDs, avatar.CurSkillIDs);
  wire.ReplaceUnlessEmpty(avatar.SkillGrades);
  wire.ReplaceUnlessEmpty(avatar.ProductIDs);
  wire.AddToCollectionIfReading(avatar);
  wire.template Children<EquipInst>(avatar);
  wire.template Children<AttribInst>(
      avatar, [&avatar](const AttribInst& from_server) { RemoveLocalCopies(avatar, from_server); });
  if constexpr (Wire::IsReading) avatar.Convert1stTo2ndAttribs();  // computes the bonus of equipment and attributes
  wire.RaiseIfReading(RecordEvents::OnGetAvatarInstData, avatar);
}
INSTANTIATE_READ_OR_WRITE(AvatarInst)

template <class Wire>
void ReadOrWrite(Wire& wire, EquipInst& equip) {
  ReadOrWriteCommonFields(wire, equip);
  wire.Fields(equip.Grade, equip.RoleInstID);
  wire.AddToCollectionIfReading(equip);
  wire.RaiseIfReading(RecordEvents::OnGetEquipInstData, equip);
}
INSTANTIATE_READ_OR_WRITE(EquipInst)

template <class Wire>
void ReadOrWrite(Wire& wire, AttribInst& attribute) {
  ReadOrWriteCommonFields(wire, attribute);
  wire.Fields(attribute.RoleInstID, attribute.AttValue);
  wire.AddToCollectionIfReading(attribute);
}
INSTANTIATE_READ_OR_WRITE(AttribInst)
