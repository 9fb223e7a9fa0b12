#pragma once

#include <string>
#include <utility>
#include <vector>

#include "model/base/BaseInfo.h"

class GroupInfo;
class MemberInfo;
class MemberInst;
class MessageInst;
struct GroupData;

ENUM(GroupType, None = 0, Basic = 1)

// A guild, which the tribes of several players can join.
class GroupInst : public RecordOf<GroupInst, GroupInfo, RecordKind::GroupInst> {
 public:
  double CreateTimeOA = 0;
  std::string Name;
  int MiniGrade = 0;                          // the lowest grade with which a tribe can join
  std::vector<std::pair<int, int>> MemberDB;  // for each member the id of the tribe and the id of its MemberInst

  const GroupData* MyData() const;
  GroupType MyType() const { return GroupType(Type); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  std::vector<MessageInst*> MessageInstList() const;
  std::vector<int> GetMemberTribeInstIDList() const;
  std::vector<MemberInst*> GetMemberInstList() const;

  // These two only change MemberDB, and return false if there is nothing to change. To let a tribe join or leave the
  // group, call Join or Quit.
  bool AddToMemberDB(const MemberInst& member);
  bool RemoveMemberDB(const MemberInst& member);
  void ClearMemberInsts() { MemberDB.clear(); }  // called before a new list of members is read from a reply

  MemberInst* Join(int tribe_inst_id);
  void Quit(int tribe_inst_id);

 private:
  int FindMember(int tribe_inst_id) const;  // id of the tribe's MemberInst, 0 if it is not a member
};

class GroupInfo : public BaseInfo<GroupInst> {
 public:
  static GroupInst* GenerateGroupInst(GroupType gtype, int tribe_inst_id, const std::string& name, int mini_grade);
};

// One tribe's membership of a group.
class MemberInst : public RecordOf<MemberInst, MemberInfo, RecordKind::MemberInst> {
 public:
  int GroupInstID = 0;
  double CreateTimeOA = 0;

  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  GroupInst* MyGroupInst() const;
};

class MemberInfo : public BaseInfo<MemberInst> {
 public:
  static bool UpdateInst(MemberInst& inst);
  static bool RemoveInst(MemberInst& inst, bool delete_db);
  static MemberInst* GenerateMemberInst(int group_inst_id, int tribe_inst_id);
};
