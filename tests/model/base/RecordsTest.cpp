/*
 * Tests how records are stored, listed by their tribe and finally deleted. Create makes a record
 * without an owner, UpdateInst puts it into the collection of its type and into the lists of its
 * tribe, and RemoveInst takes it out again. Memory is released separately by FreeRecords, so a
 * removed record can still be read until then. The collections are shared by the whole process,
 * which is why the fixture empties them after each test.
 */
#include <gtest/gtest.h>

#include "model/social/GroupInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"

namespace {

// The record has no owner yet. Its ids are set here because UpdateInst files it under them.
template <class Record>
Record* Make(int id, int tribe, int proto_id = 0) {
  Record* record = Create<Record>();
  record->ID = id;
  record->TribeInstID = tribe;
  record->ProtoID = proto_id;
  return record;
}

class Records : public testing::Test {
 protected:
  // `tribe` is already set here, because members are initialised before the body of the
  // constructor runs.
  Records() { BaseInfo<TribeInst>::UpdateInst(*tribe); }
  ~Records() override {
    BaseInfo<TribeInst>::ClearAll();
    CombatInfo::ClearAll();
    BaseInfo<PositionInst>::ClearAll();
    // Must come last: the collections own their records until they are cleared.
    FreeRecords();
  }

  TribeInst* tribe = Make<TribeInst>(7, 7);
};

std::vector<int> IDs(const auto& records) {
  std::vector<int> ids;
  for (auto* each : records) ids.push_back(each->ID);
  return ids;
}

TEST_F(Records, ASecondRecordOfAnIdAndDeletedRecordsAreRefused) {
  CombatInst* first = Make<CombatInst>(1, 7);
  CombatInst* second = Make<CombatInst>(1, 7, 5);
  CombatInst* deleted = Make<CombatInst>(2, 7);
  deleted->IsDelete = true;
  EXPECT_TRUE(CombatInfo::UpdateInst(*first));
  // Even the record that is already stored is refused, not just another one with its id.
  EXPECT_FALSE(CombatInfo::UpdateInst(*first));
  EXPECT_FALSE(CombatInfo::UpdateInst(*second));
  EXPECT_FALSE(CombatInfo::UpdateInst(*deleted));
  EXPECT_EQ(CombatInfo::GetInst(1), first);
  EXPECT_EQ(CombatInfo::GetInst(0), nullptr);
  EXPECT_EQ(IDs(tribe->GetRelateObjList<CombatInst>()), std::vector({1}));
  // The refused record with ProtoID 5 left no trace in the tribe's lists.
  EXPECT_TRUE(tribe->GetRelateObjListByProtoID<CombatInst>(5).empty());
}

TEST_F(Records, ATribeListsItsChildrenInTheOrderInWhichTheyWereAdded) {
  // The odd ids 5, 3 and 9 get ProtoID 1, and 4 gets ProtoID 0.
  for (const int id : {5, 3, 9, 4}) CombatInfo::UpdateInst(*Make<CombatInst>(id, 7, id % 2));
  PositionInfo::UpdateInst(*Make<PositionInst>(3, 7));
  CombatInfo::UpdateInst(*Make<CombatInst>(6, 8));  // does not count, as it belongs to another tribe
  CombatInfo::GetInst(3)->ProtoID = 0;              // the record stays in the list of its old ProtoID
  EXPECT_EQ(IDs(tribe->GetRelateObjListByProtoID<CombatInst>(1)), std::vector({5, 3, 9}));
  CombatInfo::RemoveInst(*CombatInfo::GetInst(3), false);
  EXPECT_EQ(IDs(tribe->GetRelateObjList<CombatInst>()), std::vector({5, 9, 4}));
  EXPECT_EQ(IDs(tribe->GetRelateObjListByProtoID<CombatInst>(1)), std::vector({5, 9}));
  // A new record with the old id goes to the end and does not take the old place.
  CombatInfo::UpdateInst(*Make<CombatInst>(3, 7, 1));
  EXPECT_EQ(IDs(tribe->GetRelateObjList<CombatInst>()), std::vector({5, 9, 4, 3}));
  EXPECT_EQ(tribe->GetRelateObjByProtoID<CombatInst>(0)->ID, 4);

  // The callback may remove the record it is given while the loop is running.
  tribe->ForEachChild<CombatInst>([](CombatInst& each) { CombatInfo::RemoveInst(each, false); });
  EXPECT_FALSE(tribe->CanLoadInCache<CombatInst>());
  EXPECT_TRUE(tribe->CanLoadInCache<PositionInst>());
}

TEST_F(Records, RemovingRaisesTheUpdateEventEvenIfTheCollectionHadNoSuchRecord) {
  struct Ear : Listener {
    std::vector<int> Deleted;
  } ear;
  ear.Listen(CombatInfo::OnDataInstUpdate, [&](CombatInst& inst) {
    if (inst.IsDelete) ear.Deleted.push_back(inst.ID);
  });
  CombatInfo::UpdateInst(*Make<CombatInst>(1, 7));
  EXPECT_TRUE(CombatInfo::RemoveInst(*CombatInfo::GetInst(1), true));
  // This record was never stored, so the call returns false, but listeners still hear of its
  // deletion.
  EXPECT_FALSE(CombatInfo::RemoveInst(*Make<CombatInst>(2, 7), true));
  EXPECT_EQ(ear.Deleted, std::vector({1, 2}));
}

TEST_F(Records, ChildrenThatLeftTheirCollectionAreListedOnlyByTheirId) {
  CombatInfo::UpdateInst(*Make<CombatInst>(1, 7));
  // ClearAll does not tell the tribe, which keeps the id. GetRelateObjList looks the ids up in the
  // collection and finds nothing there.
  CombatInfo::ClearAll();
  EXPECT_TRUE(tribe->GetRelateObjList<CombatInst>().empty());
  EXPECT_EQ(tribe->GetRelateObjIDListNoCache<CombatInst>(), std::vector({1}));
}

TEST_F(Records, LocalIdsSkipIdsThatAreTaken) {
  const int last = CombatInfo::GetNewInstID();
  CombatInfo::UpdateInst(*Make<CombatInst>(last + 1, 7));
  CombatInfo::UpdateInst(*Make<CombatInst>(last + 2, 7));
  // The two ids after `last` are taken, so the next free one is last + 3.
  EXPECT_EQ(CombatInfo::GetNewInstID(), last + 3);
  EXPECT_GT(last, 900000000);
}

// A new record is deleted at the end of the frame, unless a RecordPtr or a collection owns it. Two records that own
// each other must not stay in memory once both are removed from their collections.
TEST_F(Records, ARecordIsDeletedAtTheEndOfTheFrameUnlessItHasAnOwner) {
  // It is static because a local struct cannot use the ordinary local variables of the function
  // around it.
  static int alive = 0;
  struct Counted : CombatInst {
    Counted() { ++alive; }
    ~Counted() override { --alive; }
  };
  RecordPtr<CombatInst> held = Create<Counted>();
  CombatInst* stored = Create<Counted>();
  stored->ID = 1;
  stored->TribeInstID = 7;
  CombatInfo::UpdateInst(*stored);
  // Nothing owns this third record, so the next FreeRecords deletes it, while `held` and `stored`
  // stay.
  Create<Counted>();
  EXPECT_EQ(alive, 3);
  FreeRecords();
  EXPECT_EQ(alive, 2);

  // The first call looks the tribe up and keeps a reference to it, which is half of the cycle.
  EXPECT_EQ(stored->MyTribeInst(), tribe);
  tribe->PKCombatInstList.push_back(stored);  // now both records own each other
  BaseInfo<TribeInst>::RemoveInst(*tribe, false);
  EXPECT_EQ(stored->MyTribeInst(), tribe);
  FreeRecords();
  // The tribe has left its collection, but `stored` still owns it and is itself in a collection,
  // so both survive.
  EXPECT_EQ(stored->MyTribeInst(), tribe);
  CombatInfo::RemoveInst(*stored, false);
  // Removing a record deletes nothing by itself. After the next FreeRecords neither `stored` nor
  // `tribe` may be used, as no collection holds the cycle any more.
  EXPECT_EQ(alive, 2);
  FreeRecords();
  EXPECT_EQ(alive, 1);
  held = nullptr;
  FreeRecords();
  EXPECT_EQ(alive, 0);
}

}  // namespace
