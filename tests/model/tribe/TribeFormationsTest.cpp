/*
 * Checks how a tribe arranges things in numbered places: avatars in its formations and buildings
 * in their row. The formation tests create avatars and empty or taken seats, let the tribe assign
 * or list them, and read the result back from the seats. The building test inserts into a row with
 * gaps and looks at who had to move. Seats and buildings are found through the records of the
 * tribe, so they must be added before the tribe is asked.
 */
#include <climits>

#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/PositionInst.h"
#include "tests/model/ModelTest.h"

namespace {

class TribeFormations : public ModelTest {
 protected:
  TribeFormations() { AddRow(DataBank().AvatarDB, 301); }

  static AvatarInst* AddAvatar(int id, AvatarType type) {
    AvatarInst* avatar = Add<AvatarInst>(id, 301);
    avatar->Type = type;
    return avatar;
  }
  static PositionInst* AddSeat(AvatarType type, int group, int position, int avatar_id = 0) {
    // The id encodes kind, formation and position, so seats of heroes and warriors do not collide.
    // An avatar_id of 0 leaves the seat empty.
    const int id = PositionInfo::GetPositionProtoID(type == AvatarType::Hero, group, position);
    PositionInst* seat = Add<PositionInst>(1000 + id, id);
    seat->GroupID = group;
    seat->Position = position;
    seat->AvatarInstID = avatar_id;
    return seat;
  }
};

// A formation has places for heroes and for warriors. `first_in_formation` returns the hero or the warrior on the first
// place of formation 0.
TEST_F(TribeFormations, AnAvatarCanHaveOnePlaceInEachFormation) {
  AvatarInst* hero = AddAvatar(1, AvatarType::Hero);
  AvatarInst* warrior = AddAvatar(2, AvatarType::Warrior);
  AvatarInst* boss = AddAvatar(3, AvatarType::Boss);
  AvatarInst* stranger = AddAvatar(4, AvatarType::Warrior);
  stranger->TribeInstID = 8;
  for (const AvatarType type : {AvatarType::Hero, AvatarType::Warrior}) {
    // Just formation 0 gets seats here, two for each kind.
    for (const int position : {0, 1}) AddSeat(type, 0, position);
  }
  const int warriors = CommonManager::MyCommonData().MaxFighterCount;
  const auto first_in_formation = [&](bool is_hero) {
    return tribe->GetRelateObjByProtoID<PositionInst>(PositionInfo::GetPositionProtoID(is_hero, 0, 0))->MyAvatarInst();
  };
  EXPECT_TRUE(tribe->AddAvatarToPosition(*hero, 0, 0));
  EXPECT_EQ(first_in_formation(true), hero);
  // Place 1 is free, but the hero already stands in this formation.
  EXPECT_FALSE(tribe->AddAvatarToPosition(*hero, 0, 1));
  EXPECT_TRUE(tribe->AddAvatarToPosition(*warrior, 0, 0));
  EXPECT_EQ(first_in_formation(false), warrior);
  EXPECT_FALSE(tribe->AddAvatarToPosition(*warrior, 0, 1));
  // Returns true, although the client has no record of this place yet: the server will send the record.
  EXPECT_TRUE(tribe->AddAvatarToPosition(*warrior, 1, warriors - 1));
  // Positions run from 0 to MaxFighterCount - 1, so the count itself is the first invalid one.
  EXPECT_FALSE(tribe->AddAvatarToPosition(*warrior, 1, warriors));
  EXPECT_FALSE(tribe->AddAvatarToPosition(*warrior, 1, -1));
  EXPECT_FALSE(tribe->AddAvatarToPosition(*warrior, 3, 0));
  EXPECT_FALSE(tribe->AddAvatarToPosition(*warrior, -1, 0));
  // Place 1 of formation 0 is still free for both kinds. The boss is refused for its type and the
  // stranger for its tribe.
  EXPECT_FALSE(tribe->AddAvatarToPosition(*boss, 0, 1));
  EXPECT_FALSE(tribe->AddAvatarToPosition(*stranger, 0, 1));
}

TEST_F(TribeFormations, PlacesAreSortedByTheirPosition) {
  // Seats are created in the order 2, 0, 1, and each avatar's id is 10 plus its position, so the
  // ids alone reveal the order of the list.
  for (const int position : {2, 0, 1})
    AddSeat(AvatarType::Hero, 0, position, AddAvatar(10 + position, AvatarType::Hero)->ID);
  std::vector<int> line;
  for (const PositionInst* seat : tribe->GetGroupPositions(0, AvatarType::Hero)) line.push_back(seat->AvatarInstID);
  EXPECT_EQ(line, (std::vector{10, 11, 12}));
}

TEST_F(TribeFormations, ANewAvatarGetsAFreePlaceInEachFormation) {
  AvatarInst* old = AddAvatar(1, AvatarType::Hero);
  AvatarInst* hero = AddAvatar(2, AvatarType::Hero);
  for (int position = 0; position < CommonManager::MyCommonData().MaxHeroCount; ++position) {
    AddSeat(AvatarType::Hero, 0, position, position == 0 ? old->ID : 0);
    // Writing the id straight into the seats bypasses the rule of one place for each formation,
    // which makes formation 1 completely full.
    AddSeat(AvatarType::Hero, 1, position, old->ID);
    AddSeat(AvatarType::Hero, 2, position);
  }
  tribe->TryAutoAddToPosition(*hero);
  std::vector<std::array<int, 2>> seats;
  for (const PositionInst* seat : tribe->GetRelateObjList<PositionInst>()) {
    if (seat->AvatarInstID == hero->ID) seats.push_back({seat->GroupID, seat->Position});
  }
  // Formation 0 offers place 1 behind the old avatar, formation 1 offers nothing, and formation 2
  // offers place 0. The pairs stand in the order of GetRelateObjList, not sorted by formation.
  // MaxHeroCount has to be at least 2 for this result.
  EXPECT_EQ(seats, (std::vector<std::array<int, 2>>{{2, 0}, {0, 1}}));
}

TEST_F(TribeFormations, ANewBuildingMovesTheBuildingsBehindIt) {
  const auto add = [&](int id, int position) {
    BuildingInst* building = Make<BuildingInst>(id, 501);
    // The position is set before UpdateInst, so the building enters the records with it.
    building->Position = position;
    BaseInfo<BuildingInst>::UpdateInst(*building);
    return building;
  };
  add(72, 4);
  add(73, 5);
  tribe->InsertBuildingPosition(*add(74, 5));
  std::vector<int> positions;
  for (const BuildingInst* each : tribe->BuildingInstList()) positions.push_back(each->Position);
  // The leading 0 is a building that was there before. 72 stays at 4, 73 gives way from 5 to 6,
  // and the new 74 keeps 5.
  EXPECT_EQ(positions, std::vector({0, 4, 6, 5}));

  // One more than INT_MAX would overflow, so a building at this position must stay where it is.
  const BuildingInst* last = add(75, INT_MAX);
  tribe->InsertBuildingPosition(*add(76, 0));
  EXPECT_EQ(last->Position, INT_MAX);
}

}  // namespace
