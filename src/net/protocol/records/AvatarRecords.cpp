#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"

namespace {

// Removes records of this attribute that the client has created itself, because they would hide the server's record.
void RemoveLocalDuplicateOf(const AttribInst& from_server, const AvatarInst& avatar) {
  for (AttribInst* each : avatar.GetRelateObjListByProtoID<AttribInst>(from_server.ProtoID)) {
    if (each->IsLocal) AttribInfo::RemoveInst(*each, true);
  }
}

}  // namespace

// Reads or writes an avatar with its equipment, and with the attributes that the player can raise, for example by
// paying to refine the avatar.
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
  // If the server sends one of these two lists empty, the avatar keeps its old values, unless the client is fetching
  // the tribe again (IsCorrecting).
  wire.ReplaceUnlessEmpty(avatar.SkillGrades);
  wire.ReplaceUnlessEmpty(avatar.ProductIDs);
  wire.AddToCollectionIfReading(avatar);
  wire.template Children<EquipInst>(avatar);
  wire.template Children<AttribInst>(
      avatar, [&avatar](const AttribInst& from_server) { RemoveLocalDuplicateOf(from_server, avatar); });
  // Computes how much attributes and equipment raise the avatar's fighting values.
  if constexpr (Wire::IsReading) avatar.Convert1stTo2ndAttribs();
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
