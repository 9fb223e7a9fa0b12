/*
 * Follows the members of a group as they arrive, are listed and leave. They come in through
 * MemberInfo::UpdateInst, as if from a server, or through Join, which can refuse. Membership is
 * recorded on both sides, in the group and in the tribe's GroupInstID, and the tests compare the
 * two.
 */
#include <gmock/gmock.h>

#include "data/rows/TribeRows.h"
#include "model/social/GroupInst.h"
#include "tests/model/ModelTest.h"

namespace {

class Groups : public ModelTest {
 protected:
  Groups() {
    group = Add<GroupInst>(1);
    group->Type = GroupType::Basic;
    DataBank().GroupDB.FindOrAdd(GroupType::Basic).MaxCount = 2;
  }
  static MemberInst* AddFromServer(int id, int tribe_id) {
    MemberInst* member = Make<MemberInst>(id);
    member->TribeInstID = tribe_id;
    member->GroupInstID = 1;
    MemberInfo::UpdateInst(*member);
    return member;
  }
  GroupInst* group;
};

TEST_F(Groups, AddingATribeTwiceListsItOnce) {
  tribe->GroupInstID = 1;
  MemberInst* member = AddFromServer(11, 7);
  MemberInfo::UpdateInst(*member);
  // Tribe 7 already belongs through member 11, which therefore stays the listed one.
  AddFromServer(12, 7);
  AddFromServer(13, 8);
  EXPECT_THAT(group->GetMemberTribeInstIDList(), testing::ElementsAre(7, 8));
  EXPECT_EQ(group->GetMemberInstList().front(), member);
  // With false, the member goes but tribe 8 stays in the list of IDs. With true, the tribe's ID
  // goes too and its GroupInstID is cleared.
  MemberInfo::RemoveInst(*MemberInfo::GetInst(13), false);
  EXPECT_EQ(group->GetMemberInstList().size(), 1);
  EXPECT_EQ(tribe->GroupInstID, 1);
  MemberInfo::RemoveInst(*member, true);
  EXPECT_EQ(tribe->GroupInstID, 0);
  EXPECT_THAT(group->GetMemberTribeInstIDList(), testing::ElementsAre(8));
}

TEST_F(Groups, TribesNeedTheGradeOfTheGroupAndAFreePlaceToJoin) {
  group->MiniGrade = 3;
  EXPECT_FALSE(group->Join(7));
  tribe->Grade = 3;
  const MemberInst* member = group->Join(7);
  ASSERT_TRUE(member);
  EXPECT_EQ(tribe->MyGroupInst(), group);
  EXPECT_FALSE(group->Join(7));
  group->Quit(7);
  EXPECT_EQ(tribe->GroupInstID, 0);
  EXPECT_TRUE(group->MemberDB.empty());
  // Two entries reach MaxCount, so the refusal no longer depends on the grade.
  group->MemberDB = {{8, 1}, {9, 2}};
  EXPECT_FALSE(group->Join(7));
}

}  // namespace
