#include "model/social/FriendInst.h"

#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"

TribeInst* FriendInst::LikeTribeInst() const { return TribeInfo::GetInst(ProtoID); }
bool FriendInst::CanSendGift() const { return !CommonManager::IsToday(LastSendGiftTime()); }

bool FriendInst::SendGift() {
  if (!CanSendGift()) return false;
  LastSendGiftTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

bool FriendInfo::RemoveInst(FriendInst& inst, bool delete_db) {
  TribeInst* liked = delete_db ? inst.LikeTribeInst() : nullptr;
  if (liked) liked->RemoveFansInst(inst.TribeInstID, true);
  return BaseInfo::RemoveInst(inst, delete_db);
}

// The tribe `tribe_inst_id` makes another tribe its friend, and so becomes a fan of that tribe.
FriendInst* FriendInfo::GenerateFriendInst(int tribe_inst_id, int like_tribe_inst_id) {
  FriendInst* inst = CreateNew(like_tribe_inst_id, tribe_inst_id);
  inst->CreateTimeOA = CommonManager::CurDateTimeOA();
  inst->UpdateToDB();
  UpdateInst(*inst);
  FansInfo::GenerateFansInst(like_tribe_inst_id, tribe_inst_id);
  return inst;
}

TribeInst* FansInst::FansTribeInst() const { return TribeInfo::GetInst(ProtoID); }
bool FansInst::CanGetGift() const { return LastSendGiftTime() > LastGetGiftTime(); }

// Takes the gift that this fan has sent: some power for the tribe. Returns nullopt if there is none.
std::optional<ProductStacks> FansInst::GetGift() {
  if (!CanGetGift()) return std::nullopt;
  const ProductStacks gift{{CommonManager::PowerProductID, CommonManager::MyCommonData().FriendGiftPower}};
  LastGetGiftTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  if (TribeInst* owner = MyTribeInst()) owner->AddStorage(gift, DiamondEventType::FriendGift);
  return gift;
}

bool FansInst::SendGift() {
  if (CommonManager::IsToday(LastSendGiftTime())) return false;
  LastSendGiftTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

bool FansInfo::UpdateInst(FansInst& inst) {
  TribeInst* owner = inst.MyTribeInst();
  if (!owner || inst.IsDelete) return false;
  const bool is_new = GetInst(inst.ID) != &inst;
  if (is_new) owner->RemoveFansInst(inst.ProtoID, true);  // the same fan may have an older record with another id
  return BaseInfo::UpdateInst(inst);
}

FansInst* FansInfo::GenerateFansInst(int tribe_inst_id, int fans_tribe_inst_id) {
  FansInst* inst = CreateNew(fans_tribe_inst_id, tribe_inst_id);
  inst->CreateTimeOA = CommonManager::CurDateTimeOA();
  inst->UpdateToDB();
  UpdateInst(*inst);
  return inst;
}
