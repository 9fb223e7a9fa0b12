/*
 * Tests the life of villagers at home, both of workers bound to a building and of one without
 * work. Each test enters a named home, speeds up game time with Haste, and waits for an animation
 * or a state rather than for a fixed time. Positions, equipment and the state machine then show
 * whether the villager did what was expected.
 */
#include "data/rows/EquipRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "tests/support/AtHome.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

class VillagerTest : public AtHome {
 protected:
  static Avatar& Woodcutter() {
    return *WorldManager::Instance->FindBuildingsByID(CommonManager::WoodsProductionProtoID)
                .at(0)
                ->BindAvatarList.at(0);
  }
  static void LookAt(Avatar& avatar) {
    WorldManager::Instance->MoveCameraToTarget(avatar, 0, 0.01f, true);
    Run(0.1f);
  }
};

TEST_F(VillagerTest, AWorkerFellsTreesAndCarriesTheLogsHome) {
  Enter("young1");
  Haste = 25;
  Avatar& worker = Woodcutter();
  Await([&] { return worker.IsAnimationPlaying("Work"); });
  EXPECT_TRUE(worker.FindPointByName("Axe"));
  const float forest = worker.CurPos().x;
  LookAt(worker);
  Snap("work");

  // Moves the recorded start of the work into the past, so that the work counts as done and the
  // test need not wait for its real length.
  worker.MyInst()->StartWorkTimeOA -= 1;
  Await([&] { return worker.IsAnimationPlaying("LiveWalk_Carry"); });
  EXPECT_TRUE(worker.FindPointByName("Logs") && !worker.FindPointByName("Axe"));
  Run(1);
  Snap("carry");
  // The goods disappear from the worker once they are delivered. The distance from the forest then
  // shows that they were not dropped on the spot.
  Await([&] { return !worker.GetEquipByType(EquipType::CarryGoods); });
  EXPECT_GT(std::abs(worker.CurPos().x - forest), 100);
  EXPECT_TRUE(worker.CurAIWorker()->Products.empty());
}

TEST_F(VillagerTest, AFarmerWorksAgainAndAgainAndABirdWalksInItsPen) {
  constexpr int MilletField = 503, AnimalFarm = 509;
  const auto first_at = [](int building) -> Avatar& {
    return *WorldManager::Instance->FindBuildingsByID(building).at(0)->BindAvatarList.at(0);
  };
  Enter("grown");
  Haste = 25;
  Avatar& farmer = first_at(MilletField);
  for (int round = 0; round < 3; ++round) {
    Await([&] { return farmer.IsAnimationPlaying("Work"); });
    Run(1);
    EXPECT_TRUE(farmer.IsAnimationPlaying("Work"));
    farmer.MyInst()->StartWorkTimeOA -= 1;
    Await([&] { return !farmer.IsAnimationPlaying("Work"); });
    // The upgrade comes after the first round only, so the other two rounds show that the farmer
    // resumes work after it.
    if (round == 0) farmer.MyBuilding->DoUpgrade();
  }
  const Avatar& bird = first_at(AnimalFarm);
  // The capture stores the position once, when the lambda is created, so each check compares with
  // the starting place and not with the previous frame.
  Await([&, place = bird.CurPos().x] { return bird.CurPos().x != place; });
}

TEST_F(VillagerTest, AWorkerWithoutWorkWalksSleepsAndReactsToATap) {
  Enter("young1");
  Haste = 25;
  AvatarInst* record = AvatarInfo::GenerateTemporary(CommonManager::WorkerProtoID);
  record->TribeInstID = Tribe().ID;
  Avatar& idler =
      *AvatarManager::CreateAvatar(record->ID, {.Mode = Common::GameState::Home, .StartPos = {900, -90, 0}});
  idler.Object().SetName("Idler");
  idler.CurAIWorker();
  for (const State* awaited : {&WalkState, &SleepingState}) {
    Await([&] {
      // Each check in which the worker idles adds 1 to its idle time, which shortens the wait for
      // the next change of state.
      idler.CurIdlingTime += idler.CurActStateMachine.IsIn(IdleState) ? 1 : 0;
      return idler.CurActStateMachine.IsIn(*awaited);
    });
    EXPECT_NEAR(idler.CurPos().x, 900, 100);
  }
  LookAt(idler);
  Click("Idler");
  EXPECT_FALSE(idler.CurActStateMachine.IsIn(SleepingState));
  Run(0.4f);
  Snap("talk");
  const std::string said = Read("Idler/UILabelTalk");
  EXPECT_TRUE(said == Texts::Get("Talk1") || said == Texts::Get("Talk2") || said == Texts::Get("Talk3")) << said;
}
