#include "model/social/GroupInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/social/MessageInst.h"
#include "model/tribe/TribeInfo.h"

const GroupData* GroupInst::MyData() const { return DataBank().GroupDB.Find(Type); }
std::vector<MessageInst*> GroupInst::MessageInstList() const { return GetRelateObjList<MessageInst>(); }

std::vector<int> GroupInst::GetMemberTribeInstIDList() const {
  std::vector<int> ids;
  for (const auto& [tribe_id, member_id] : MemberDB) ids.push_back(tribe_id);
  return ids;
}

std::vector<MemberInst*> GroupInst::GetMemberInstList() const {
  std::vector<MemberInst*> members;
  for (const auto& [tribe_id, member_id] : MemberDB) {
    if (MemberInst* member = MemberInfo::GetInst(member_id)) members.push_back(member);
  }
  return members;
}

bool GroupInst::AddToMemberDB(const MemberInst& member) {
  if (FindMember(member.TribeInstID)) return false;
  MemberDB.emplace_back(member.TribeInstID, member.ID);
  return true;
}

bool GroupInst::RemoveMemberDB(const MemberInst& member) {
  return std::erase_if(MemberDB, [&](const auto& entry) { return entry.first == member.TribeInstID; }) > 0;
}

int GroupInst::FindMember(int tribe_inst_id) const {
  const auto found = std::ranges::find(MemberDB, tribe_inst_id, [](const auto& entry) { return entry.first; });
  return found == MemberDB.end() ? 0 : found->second;
}

// Adds a tribe to the group. Returns null if the tribe already has a group, if its grade is too low or if the group is
// full.
MemberInst* GroupInst::Join(int tribe_inst_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  const GroupData* row = MyData();
  if (!tribe || tribe->GroupInstID != 0 || tribe->Grade < MiniGrade) return nullptr;
  if (!row || static_cast<int>(MemberDB.size()) >= row->MaxCount) return nullptr;
  MemberInst* member = MemberInfo::GenerateMemberInst(ID, tribe_inst_id);
  if (member) AddToMemberDB(*member);
  return member;
}

// Removes a tribe from the group.
void GroupInst::Quit(int tribe_inst_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!tribe || tribe->GroupInstID != ID) return;
  if (MemberInst* member = MemberInfo::GetInst(FindMember(tribe_inst_id)))
    MemberInfo::RemoveInst(*member, /*delete_db=*/true);
}

// Creates a group for tribes whose grade is at least `mini_grade`. Its founder, the tribe `tribe_inst_id`, becomes the
// first member if GroupInst::Join allows that.
GroupInst* GroupInfo::GenerateGroupInst(GroupType gtype, int tribe_inst_id, const std::string& name, int mini_grade) {
  if (!DataBank().GroupDB.Find(gtype)) return nullptr;
  GroupInst* group = CreateNew(/*proto_id=*/0, tribe_inst_id);
  group->Type = gtype;  // also the id of its table row
  group->Name = name;
  group->MiniGrade = mini_grade;
  group->UpdateToDB();
  UpdateInst(*group);
  group->Join(tribe_inst_id);
  return group;
}

GroupInst* MemberInst::MyGroupInst() const { return LookUpOwner<GroupInst>(GroupInstID); }

bool MemberInfo::UpdateInst(MemberInst& inst) {
  GroupInst* group = inst.IsNew ? nullptr : inst.MyGroupInst();  // GroupInst::Join adds new members itself
  if (group) group->AddToMemberDB(inst);
  return BaseInfo::UpdateInst(inst);
}

bool MemberInfo::RemoveInst(MemberInst& inst, bool delete_db) {
  if (delete_db) {
    if (GroupInst* group = inst.MyGroupInst()) group->RemoveMemberDB(inst);
    if (TribeInst* tribe = inst.MyTribeInst()) tribe->ChangeGroupInst(0);
  }
  return BaseInfo::RemoveInst(inst, delete_db);
}

// Creates the record that makes a tribe a member of a group. Does not check whether the tribe may join: GroupInst::Join
// does that before it calls this function.
MemberInst* MemberInfo::GenerateMemberInst(int group_inst_id, int tribe_inst_id) {
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!tribe || !GroupInfo::GetInst(group_inst_id)) return nullptr;
  MemberInst* member = CreateNew(/*proto_id=*/0, tribe_inst_id);
  member->GroupInstID = group_inst_id;
  tribe->ChangeGroupInst(group_inst_id);
  member->UpdateToDB();
  UpdateInst(*member);
  return member;
}
