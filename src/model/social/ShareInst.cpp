/*
 * Runs the life of a share from creation to its end. GenerateShareInst fills and saves a record,
 * then UpdateInst files it in the collection, in the world list if all players may see it, and in
 * its tribe's list if it is a request. A share leaves the world list when it is finished, found to
 * be overdue or removed. Later changes of state go through ChangeState, which saves the record and
 * raises the event.
 */
#include "model/social/ShareInst.h"

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"

namespace {

// Whether the share is a request for help.
bool IsRequest(const ShareInst& share) {
  return share.Type == ShareType::PortCarrier || share.Type == ShareType::IslandExplorer;
}

}  // namespace

TaskInst* ShareInst::MyTaskInst() const { return TaskInfo::GetInst(TaskInstID); }
TribeInst* ShareInst::FinishTribeInst() const { return TribeInfo::GetInst(FinishTribeInstID); }
ProductStacks ShareInst::Products() const { return MakeStacks(ProductIDs, ProductNums); }

// What a tribe gets for helping with this request.
std::optional<ProductStacks> ShareInst::Rewards() const {
  if (!LocalDataManager::Instance().IsInitialized()) return std::nullopt;
  ProductStacks rewards;
  if (Type == ShareType::IslandExplorer) rewards = Products();
  // A merchant pays for the goods that the helper delivers.
  if (Type == ShareType::PortCarrier) rewards = {BoxInst::PriceOfCargo(Products())};
  // The credit comes on top of the goods or the price; a type that is not a request would give the
  // credit alone.
  rewards.push_back({CommonManager::StarProductID, CommonManager::MyCommonData().ShareHelpCredit});
  return rewards;
}

float ShareInst::RemainTime() const { return CommonManager::TimeLeft(LifeTime, CreateTime()); }

void ShareInst::SetRemainTime(float seconds) {
  // Moves the start and leaves LifeTime alone: with a LifeTime of 3600 and 600 seconds wanted, the
  // start becomes 3000 seconds ago.
  if (MyState() == ShareState::Running) CreateTimeOA = CommonManager::SecondsFromNow(seconds - LifeTime);
}

bool ShareInst::ChangeState(ShareState state) {
  // An unchanged state is neither saved nor announced.
  if (state == MyState()) return false;
  State = state;
  UpdateToDB();
  OnShareInstChangeStateData(*this);
  return true;
}

void ShareInst::AddShareCount() {
  ++ShareCount;
  UpdateToDB();
}

void ShareInst::RemoveShareCount() {
  --ShareCount;
  UpdateToDB();
}

bool ShareInst::CheckShareAvailible() {
  if (RemainTime() > 0) return true;
  ShareInfo::RemoveInst(*this, /*delete_db=*/true);
  return false;
}

// Ends this request for help, because the tribe `tribe_inst_id` has filled the merchant's box.
bool ShareInst::TryFinishShare(int tribe_inst_id) {
  if (MyState() != ShareState::Running) return false;
  const bool is_too_late = RemainTime() <= 0;
  if (is_too_late) {
    ChangeState(ShareState::Expired);
    ShareInfo::RemoveFromWorldDB(*this);
    return false;
  }
  // ProtoID is used as a box id only for PortCarrier, so other types end below with false and stay
  // Running.
  const bool is_about_box = Type == ShareType::PortCarrier;
  BoxInst* box = is_about_box ? BoxInfo::GetInst(/*inst_id=*/ProtoID) : nullptr;
  const bool needs_help = box && box->CheckHelpMeBoxAvailible() && box->MyState() == BoxState::HelpMe;
  if (!needs_help) return false;
  box->ChangeFinishTribe(tribe_inst_id);
  box->ChangeState(BoxState::Finish);
  BoxInst::OnBoxInstHelpMe(*box, /*is_finish=*/true);
  // Both fields are set before ChangeState, because that call saves the record and raises the
  // event, and both should show who helped and when.
  FinishTribeInstID = tribe_inst_id;
  FinishTimeOA = CommonManager::CurDateTimeOA();
  ChangeState(ShareState::Finished);
  ShareInfo::RemoveFromWorldDB(*this);
  return true;
}

// Adds a share to the collection. A request for help is also added to its tribe's list.
bool ShareInfo::UpdateInst(ShareInst& inst) {
  // A share that is already known stops here, so it is not listed a second time.
  if (!BaseInfo::UpdateInst(inst)) return false;
  if (inst.MyState() == ShareState::Running) AddToWorldDB(inst);
  TribeInst* tribe = IsRequest(inst) ? inst.MyTribeInst() : nullptr;
  if (tribe) tribe->AddShareInst(inst);
  return true;
}

bool ShareInfo::RemoveInst(ShareInst& inst, bool delete_db) {
  if (!BaseInfo::RemoveInst(inst, delete_db)) return false;
  inst.ChangeState(ShareState::Deleted);
  RemoveFromWorldDB(inst);
  TribeInst* tribe = IsRequest(inst) ? inst.MyTribeInst() : nullptr;
  if (tribe) tribe->RemoveShareInst(inst);
  return true;
}

void ShareInfo::ClearAll() {
  BaseInfo::ClearAll();
  m_world_share_insts.clear();
}

// Creates a share: an achievement or a request for help. With `to_world`, all players can see it.
ShareInst* ShareInfo::GenerateShareInst(bool to_world, int proto_id, int grade, int tribe_inst_id, ShareType btype,
                                        int task_inst_id, float life_time, const ProductStacks& products) {
  ShareInst* share = CreateNew(proto_id, tribe_inst_id);
  share->Type = btype;
  // UpdateInst puts only running shares in the world list, so the state, like Type and ToWorld,
  // has to be set before that call.
  share->State = ShareState::Running;
  share->Grade = grade;
  share->TaskInstID = task_inst_id;
  share->ToWorld = to_world;
  share->CreateTimeOA = CommonManager::CurDateTimeOA();
  share->LifeTime = life_time;  // seconds
  SplitStacks(products, share->ProductIDs, share->ProductNums);
  share->UpdateToDB();
  UpdateInst(*share);
  OnCreateShareInstData(*share);
  return share;
}

std::vector<ShareInst*> ShareInfo::GetWorldShares(ShareType stype) {
  std::vector<ShareInst*> shares;
  // With operator[], asking for a type without shares would add an empty entry. The result is in
  // ascending order of id.
  const auto found = m_world_share_insts.find(stype);
  if (found == m_world_share_insts.end()) return shares;
  for (const auto& [id, share] : found->second) shares.push_back(share);
  return shares;
}

void ShareInfo::AddToWorldDB(ShareInst& inst) {
  if (inst.ToWorld) m_world_share_insts[inst.Type].try_emplace(inst.ID, &inst);
}

void ShareInfo::RemoveFromWorldDB(ShareInst& inst) {
  // Looks under the current Type, so Type and ToWorld must not change while the share is listed,
  // or its entry would stay behind.
  if (inst.ToWorld) m_world_share_insts[inst.Type].erase(inst.ID);
}
