#include <malloc.h>

#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/MissionRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/OrderInst.h"
#include "tests/model/ModelTest.h"

namespace {

using MemoryTest = ModelTest;

// Each call of `log_in_and_out` clears the collections of records, and then fills them as a login does. Some records
// also look up the record to which they belong, and keep a reference to it: each avatar refers to its tribe, for
// example. The next call must free all these records nevertheless.
TEST_F(MemoryTest, AHundredLoginsTakeNoMoreMemoryThanTwo) {
  AddRow(DataBank().AvatarDB, 301);
  const auto log_in_and_out = [&] {
    CommonManager::ClearAllInsts();
    tribe = Add<TribeInst>(7);
    store = Add<BuildingInst>(71, CommonManager::StoreProtoID);
    store->Type = BuildingType::Home;
    Stock(Bread, 5);
    tribe->GetHomeGrade();
    tribe->Money();
    for (int id = 1; id <= 50; ++id) {
      AvatarInst* avatar = Add<AvatarInst>(id, 301);
      EquipInst* equip = Make<EquipInst>(id);
      equip->RoleInstID = id;
      EquipInfo::UpdateInst(*equip);
      equip->MyAvatarInst();
      avatar->MyTribeInst();
      tribe->PKCombatInstList.push_back(Add<CombatInst>(id));
      tribe->ShareInstList.push_back(Add<ShareInst>(id));
    }
    ActivityInst* activity = Add<ActivityInst>(1);
    PlayerInfo::GeneratePlayerInst(*activity, 7)->MyActivityInst();
    FreeRecords();
  };
  log_in_and_out();
  log_in_and_out();
  const std::size_t used = mallinfo2().uordblks;
  for (int i = 0; i < 100; ++i) log_in_and_out();
  // More memory would be in use if each login left a few records behind.
  EXPECT_LE(mallinfo2().uordblks, used + 16000);
}

}  // namespace
