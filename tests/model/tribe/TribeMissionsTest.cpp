/*
 * Follows missions, and the templates they are made from, through the records of the client. Each
 * test enters complete records with UpdateInst and then asks the lookups by target, prototype,
 * type or parent. Removing a record or clearing all of them has to empty these lookups too, or
 * they would lead to missions that are gone. Avatars appear here because a new one can add a horse
 * to the tribe.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/MissionRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/TemplateInst.h"
#include "tests/model/ModelTest.h"

namespace {

class TribeMissions : public ModelTest {
 protected:
  static constexpr int Story = 1001, Crops = 1002;

  TribeMissions() {
    AddMissionRow(Story, MissionType::Story);
    AddMissionRow(Crops, MissionType::NewCrops);
  }
  static void AddMissionRow(int id, MissionType type) {
    MissionData row;
    row.ID = id;
    row.Type = type;
    DataBank().MissionList.push_back(row);
  }

  static MissionInst* AddMission(int id, int proto_id, int target_id = 0, MissionStep step = MissionStep::None) {
    MissionInst* mission = Make<MissionInst>(id, proto_id);
    mission->TargetID = target_id;
    mission->CurStepValue = step;
    // The fields are filled first, so that the lookups of the tribe meet a complete mission when
    // the record is handed over.
    MissionInfo::UpdateInst(*mission);
    return mission;
  }
};

TEST_F(TribeMissions, AreFoundByTheirTargetUntilTheyAreRemoved) {
  MissionInst* wheat = AddMission(1, Crops, 2101);
  AddMission(2, Crops, 2102);
  AddMission(3, Story);
  EXPECT_EQ(tribe->GetTargetMissionInstID(MissionType::NewCrops, 2101), 1);
  EXPECT_EQ(tribe->GetTargetMissionInstID(MissionType::NewCrops, 2102), 2);
  // The target alone is not enough: the type has to match too. An id of 0 means that there is no
  // such mission.
  EXPECT_EQ(tribe->GetTargetMissionInstID(MissionType::NewProduct, 2101), 0);
  // The two missions with a target are left out of this map, yet FindMissionInstByProtoID still
  // finds one of them below.
  EXPECT_EQ(tribe->MissionsByProtoID(), (std::unordered_map<int, int>{{Story, 3}}));
  MissionInfo::RemoveInst(*wheat, true);
  EXPECT_EQ(tribe->GetTargetMissionInstID(MissionType::NewCrops, 2101), 0);
  EXPECT_EQ(tribe->FindMissionInstByProtoID(Crops)->ID, 2);
}

TEST_F(TribeMissions, TheHighestFinishedMissionOfTheTutorialIsRemembered) {
  AddMissionRow(1003, MissionType::Newbie);
  AddMission(1, 1003, 0, MissionStep::Finished);
  // This one is finished later, but it is of type Story and has a lower id, so 1003 stays.
  AddMission(2, Story, 0, MissionStep::Finished);
  EXPECT_EQ(tribe->LastFinishedNewbieMissionID, 1003);
}

TEST_F(TribeMissions, ANewAvatarBringsItsHorse) {
  AddRow(DataBank().AvatarDB, 301);
  AvatarInst* rider = Make<AvatarInst>(1, 301);
  rider->HorseInstID = 3501;
  AvatarInfo::UpdateInst(*rider);
  // An avatar without a horse of its own adds no entry to the list.
  Add<AvatarInst>(2, 301);
  EXPECT_EQ(tribe->HorseIDs, std::vector({3501}));
}

// A server can send templates: records that describe missions. RefreshMissionsByTemplateType creates missions from the
// templates that are in use (`is_open`). If a template describes a part of a larger mission, `parent` is the id of the
// template for the larger mission, otherwise 0. The part is only created if both templates are in use.
TEST_F(TribeMissions, TemplatesInUseBecomeMissionsWithSubMissions) {
  const auto add = [&](int id, int parent, int day, bool is_open) {
    TemplateInst* pattern = Make<TemplateInst>(id, id);
    pattern->Type = MissionType::SevenDays;
    pattern->State = is_open;
    pattern->ParentInstID = parent;
    pattern->MissionProtoID = Story;
    pattern->MissionTargetID = day;
    pattern->ResourceID2 = Bread;
    pattern->ResourceNum2 = 5;
    // This reward names a product but gets no count, so it must not show up in RewardList.
    pattern->ResourceID3 = Bread;
    TemplateInfo::UpdateInst(*pattern);
  };
  // Template 1 becomes a mission and 3 its part. 2 and 4 are not in use, and 5 is dropped because
  // its parent 2 is not in use, which leaves two missions.
  add(1, 0, 2, true);
  add(2, 0, 0, false);
  add(3, 1, 2, true);
  add(4, 1, 2, false);
  add(5, 2, 2, true);
  tribe->RefreshMissionsByTemplateType(MissionType::SevenDays);
  const std::vector<MissionInst*> missions = tribe->MissionInstList();
  ASSERT_EQ(missions.size(), 2u);
  // Day 2 leads to 12 March, and the mission ends on the same day at 23:59.
  EXPECT_EQ(missions[0]->CreateTime(), DateTime(2026, 3, 12));
  EXPECT_EQ(missions[0]->ExpireTime(), DateTime(2026, 3, 12, 23, 59));
  EXPECT_EQ(missions[0]->RewardList(), ProductStacks({{Bread, 5}}));
  // The parent is now the id of the created mission, no longer that of the template.
  EXPECT_EQ(missions[1]->ParentInstID, missions[0]->ID);
  EXPECT_EQ(tribe->MissionsByParent(), std::vector({missions[1]->ID}));
}

TEST_F(TribeMissions, TemplatesAreRemovedBeforeAnotherLogin) {
  for (const int id : {1, 2}) {
    TemplateInst* pattern = Make<TemplateInst>(id, 900);
    pattern->Type = MissionType::Activity;
    TemplateInfo::UpdateInst(*pattern);
  }
  // The child has neither prototype 900 nor the type Activity, so it counts only in the lookup by
  // parent.
  TemplateInst* child = Make<TemplateInst>(3);
  child->ParentInstID = 1;
  TemplateInfo::UpdateInst(*child);
  // Two templates share prototype 900, and the first one is returned.
  EXPECT_EQ(TemplateInfo::GetTemplateInstByProto(900)->ID, 1);
  EXPECT_EQ(TemplateInfo::GetTemplateInstByType(MissionType::Activity).size(), 2u);
  EXPECT_EQ(TemplateInfo::GetTemplateInstsByParent(1).size(), 1u);
  // Each of the three lookups has to be emptied, or the next player would see templates of the
  // previous one.
  CommonManager::ClearAllInsts();
  EXPECT_FALSE(TemplateInfo::GetTemplateInstByProto(900));
  EXPECT_TRUE(TemplateInfo::GetTemplateInstByType(MissionType::Activity).empty());
  EXPECT_TRUE(TemplateInfo::GetTemplateInstsByParent(1).empty());
}

}  // namespace
