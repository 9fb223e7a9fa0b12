#include "world/HomeManager.h"

#include "app/network/CommonHeartTick.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "app/widgets/Looks.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/Log.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Camera.h"
#include "world/OrderManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"
#include "world/production/BuildingFactory.h"
#include "world/scenery/MineEggBlock.h"
#include "world/scenery/TributeBoat.h"

COMPONENT(HomeManager)

namespace {

constexpr int SecondsBetweenBoats = 30, SecondsToFirstBoat = 10;

}  // namespace

// Shows the closed curtain until the village is loaded, and subscribes to the events of the village and the arena.
void HomeManager::Created() {
  LogLine("HomeManager Awake Start");
  Instance = this;
  SceneController::Created();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed)) curtain->ShowTips(true);
  ListenToBuildings();
  Listen(CommonNetwork::OnBeforeDisconnect, &HomeManager::ConfirmNewBuildings);
  Listen(Engine::OnSceneEnd, &HomeManager::ConfirmNewBuildings);
  Listen(BattleMessages::OnGetPKTribeListData, [this](const std::vector<TribeInst*>& tribes) {
    PKTargetTribeList.assign(tribes.begin(), tribes.end());
    if (const TribeInst* own = AccountInfo::MyTribe()) PKTargetRank = own->CurRank;
  });
  LogLine("HomeManager Awake Finish. ServerID = " + std::to_string(TribeMessages::GetConnectedGameServerID()));
}

// Shows the player's village. If the client has no record of the player's tribe, the player has to log in again.
void HomeManager::Start() {
  Common::Instance->LastUpdateRankTimeOA = 0;  // a battle may have changed the ranks
  Common::LoadTablesIfNeeded();
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) {
    Log::Write(LogLevel::Error, "HomeManager Can't InitilazeHome, MyTribe is NULL ! TribeInstID = " +
                                    std::to_string(AccountInfo::TribeInstID));
    CommonNetwork::Instance->ReturnToLogin(Texts::Get("TribeMissing"));
    return;
  }
  Common::Instance->SetCurGameState(Common::GameState::Home);
  ReloadTribe(tribe->ID);
  SceneObject::Create("HeartTick", &Object())->Add<CommonHeartTick>();
  LogLine("Finish HomeManager InitilazeHome. ");
}

TribeInst* HomeManager::MyTribe() const { return TribeInfo::GetInst(m_tribe_id); }
bool HomeManager::IsOwnTribeShown() const { return m_tribe_id == AccountInfo::TribeInstID; }
UIFogBoard* HomeManager::PutUpCurtain() { return Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Open); }

BGMusic::BGMType HomeManager::Music() const {
  const bool shows_map = Common::Instance->CurGameState() == Common::GameState::Map;
  return shows_map ? BGMusic::BGMType::Map : BGMusic::BGMType::Daytime;
}

// --- loading a tribe ---

// Closes the curtain and then loads another tribe's village. The first village is loaded at once, as the curtain is
// still closed.
void HomeManager::ReloadTribe(int tribe_inst_id, IslandInst* island_inst) {
  LogLine("Start ReloadTribe. ");
  if (tribe_inst_id == m_tribe_id || !WorldManager::Instance) return;
  SetTribe(tribe_inst_id, island_inst);
  UIFogBoard* curtain = FinishInitialHome ? PutUpCurtainForVisit() : nullptr;
  if (!curtain) return OnFillFogFinish();
  curtain->AnimatedFillWindow();
  curtain->WhenFinished(*this, &HomeManager::OnFillFogFinish);
}

void HomeManager::ReloadOwnTribeAtOnce() {
  if (IsOwnTribeShown() || !WorldManager::Instance) return;
  SetTribe(AccountInfo::TribeInstID, nullptr);
  OnFillFogFinish();
}

// Chooses the tribe to show. OnFillFogFinish then loads its village.
void HomeManager::SetTribe(int tribe_inst_id, IslandInst* island_inst) {
  ConfirmNewBuildings();
  m_tribe_id = tribe_inst_id;
  OnSetTribe(m_tribe_id);
  m_cur_bind_island = island_inst;
  m_refresh_time = SecondsBetweenBoats - SecondsToFirstBoat;
  m_tick = IsOwnTribeShown() ? Every(1, &HomeManager::Tick) : TimedCall();
}

void HomeManager::OnClickBackHome() { ReloadTribe(AccountInfo::TribeInstID); }

// Loads the village of the chosen tribe, and then opens the curtain if it is closed.
void HomeManager::OnFillFogFinish() {
  const bool is_first = !FinishInitialHome;
  WorldManager& world = *WorldManager::Instance;
  if (is_first) world.InitialWorld(m_tribe_id, "");
  world.LoadScene(m_tribe_id, 0);
  ConfirmNewBuildings();  // again, as the server may have been unreachable when the player left the village
  SetShown(FrontRoot, IsOwnTribeShown());
  SetShown(MineEggRoot, IsOwnTribeShown());
  for (const Ref<TributeBoat>& boat : {m_boat_woods, m_boat_money}) {
    if (boat) boat->Object().Destroy();  // visitors get no tribute; at home, the boats come again
  }
  if (is_first) {
    SceneObject::Create("OrderManager", &Object())->Add<OrderManager>();
    OnFirstTribeLoaded();
  }
  ShowTribeInfo();
  CommonNetwork::Instance->OnHomeLoadTribeFinish();
  OnHomeLoadTribeFinish();
  if (UIFogBoard* curtain = Common::Instance->FogBoard()) curtain->AnimatedClearWindow();
  LogLine("Finish ReloadTribe. ");

  if (is_first) FinishFirstLoad();
  if (m_cur_show_map) return;
  if (world.HomeList[VillageTeam]) world.GlideTo(*world.HomeList[VillageTeam]);
  UpdateBtnStatus(/*is_map=*/false);
}

// A new building waits until the player confirms its place, and is only built then. Leaving the village confirms the
// places of all new buildings.
void HomeManager::ConfirmNewBuildings() {
  if (!IsOwnTribeShown() || !WorldManager::Instance || !CanSend(Guard::GameWithoutReconnect)) return;
  UIManager::CloseBuildingMove();
  for (const Ref<Building>& each : std::vector(WorldManager::Instance->BuildingList())) each->ConfirmPlace();
}

void HomeManager::FinishFirstLoad() {
  UIManager::Initialize();
  BattleMessages::SubmitGetTribeInstCurRankByStar(TribeRankType::PK, m_tribe_id);
  OnHomeInitialized();
  FinishInitialHome = true;
}

// --- village and sea map ---

// Switches between the village and the sea map.
void HomeManager::SetCamera(bool show_map) {
  WorldManager* world = WorldManager::Instance.Get();
  if (show_map == m_cur_show_map || !world || !MapUILayer) return;
  m_cur_show_map = show_map;
  if (show_map) {
    ConfirmNewBuildings();
    world->LendCamera(*MapUILayer, m_last_mapcam_pos);
  } else {
    m_last_mapcam_pos = world->CameraPos();
    world->RecallCamera(world->HomeList[VillageTeam] ? world->HomeList[VillageTeam]->CurWorldPos().x : 0);
  }
  const Common::GameState state = show_map ? Common::GameState::Map : Common::GameState::Home;
  ShowGameState(state);
  UpdateBtnStatus(show_map);
  Common::Instance->SetCurGameState(state);
}

// --- tribute and power ---

// Called each second while the player's own village is loaded. Sends the boats with tribute, and asks the server for
// new power. Power is what battles cost, and a tribe regains it over time.
void HomeManager::Tick() {
  const TribeInst* tribe = MyTribe();
  if (!tribe) return;
  if (++m_refresh_time >= SecondsBetweenBoats) {
    m_refresh_time = 0;
    RefreshIslandTributes();
  }
  if (tribe->CanRefreshPowerByTime() && tribe->RemainRefreshPowerTime() <= 0) {
    StoreMessages::SubmitRefreshTribePower(m_tribe_id);
  }
}

void HomeManager::RefreshIslandTributes() {
  const WorldManager& world = *WorldManager::Instance;
  if (!m_boat_woods) m_boat_woods = CreateTributeBoat(ProductType::Woods, world.RootPath1);
  if (!m_boat_money) m_boat_money = CreateTributeBoat(ProductType::Money, world.RootPath2);
}

// Sends a boat along the path, if the islands owe enough of this product. Returns null otherwise.
TributeBoat* HomeManager::CreateTributeBoat(ProductType ptype, const std::vector<Ref<SceneObject>>& path) {
  if (!TributeBoat::IsDue(*MyTribe(), ptype)) return nullptr;
  TributeBoat* boat = PrefabTributeBoat.Create(WorldManager::Instance->AvatarRoot.Get());
  if (!boat) return nullptr;
  std::vector<Vec3> points;
  for (const Ref<SceneObject>& each : path) {
    points.push_back({each->Position.x, each->Position.y * Common::ScreenScaleRate(), each->Position.z});
  }
  boat->Create(ptype, std::move(points));
  return boat;
}

// --- buildings ---

// Updates the buildings, and shows the gained experience when a construction or an upgrade is finished.
void HomeManager::ListenToBuildings() {
  const auto find_building = [](int building_inst_id) {
    return WorldManager::Instance ? WorldManager::Instance->FindBuildingByInstID(building_inst_id) : nullptr;
  };
  Listen(BuildingMessages::OnBuildStepEnded, [find_building](int building_inst_id) {
    if (Building* building = find_building(building_inst_id)) building->FinishBuild();
  });
  Listen(BuildingMessages::OnBuildingStartUpgradeData, [find_building](BuildingInst* inst, bool ret) {
    if (ret && inst && find_building(inst->ID)) OnBuildingQueueUpdated();
  });
  Listen(BuildingInfo::OnBuildingUpgrade, [this, find_building](const BuildingInst& inst) {
    Building* building = find_building(inst.ID);
    if (!building) return;
    ShowAddExpByType(*building, TribeExpEvent::UpgradeBuilding, inst.Grade - 1);
    OnBuildingQueueUpdated();
  });
  Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
    const bool is_new = building.CurStateMachine.PrevState() != BuildingUpgradeState::Instance();
    if (is_new) {
      // The player may have paid diamonds to finish the building, which the server can still refuse.
      Requests::OnceLocalChangeIsConfirmed([self = Ref(*this), site = Ref(building)] {
        if (self && site) self->ShowAddExpByType(*site, TribeExpEvent::CreateBuilding, 1);
      });
    }
    OnBuildingQueueUpdated();
  });
  Listen(Building::OnBuidDestroied, [] { OnBuildingQueueUpdated(); });
  Listen(BuildingMessages::OnProductMadeNow, [] { BuildingFactory::OnBuildingFactoryResourceChange(); });
  Listen(BuildingMessages::OnCreateNewBuildingData, &HomeManager::OnCreateNewBuildingData);
}

// Upgrades the building, or tells the player that goods are missing for that.
void HomeManager::TryUpgrade(Building& building) {
  const BuildingGradeGrowthData* next = building.MyNextGrowthData();
  if (!next || !MyTribe()) return;
  const ProductStacks missing = MyTribe()->ShortOfStorage(next->NeedResources());
  if (missing.empty()) return building.DoUpgrade();
  const ProductData* first = missing.front().MyData();
  if (!first || first->MyType() == ProductType::Money || first->MyType() == ProductType::Woods) {
    CommonNetwork::BeginWarning("金币或者木材不够 无法升级");  // "not enough money or wood for the upgrade"
  } else {
    Warn("NotEnoughProduct", first->Name);
  }
}

void HomeManager::OnCreateNewBuildingData(BuildingInst& inst) {
  if (TribeInst* tribe = inst.MyTribeInst()) tribe->InsertBuildingPosition(inst);
  if (WorldManager::Instance && inst.TribeInstID == m_tribe_id) WorldManager::Instance->AddToVillage(inst);
}

bool HomeManager::HasBuilding(int proto_id) const { return WorldManager::OldestBuilding(proto_id) != nullptr; }

// Closes all panels and the sea map, and shows the player a building in the village.
void HomeManager::GoToBuilding(int proto_id) {
  constexpr float GlideTime = 0.5f;
  Building* building = WorldManager::OldestBuilding(proto_id);
  if (!building) return;
  UIManager::ClearUIs();
  SetCamera(/*show_map=*/false);
  WorldManager::Instance->GlideTo(*building, GlideTime);
  Common::ShowIndicator(&building->Object());
}

SceneObject* HomeManager::BuildingModel(int proto_id, SceneObject& parent) const {
  return CreateFrom(WorldManager::GetBuildingMesh(proto_id), &parent);
}

// --- gains ---

void HomeManager::ShowGain(SceneObject& parent, Vec3 place, const std::string& name, int count) {
  Common::CreateFloatUpTextBig(nullptr, &parent, place, Palette::Leaf, name, static_cast<float>(count));
}

void HomeManager::ShowAddExpByType(GameBehaviour& target, TribeExpEvent tevent, int count) {
  const int experience = TribeInfo::GetTribeExpByEventType(tevent, count);
  if (experience <= 0) return;
  constexpr float BelowItsName = 150;  // so that the rising text does not cover the building's name
  ShowGain(target.Object(), {target.BodyRect.x / 2, target.BodyRect.y - BelowItsName, 0}, Texts::Get("TribeExp"),
           experience);
  m_wait_to_reward_target = target;
}
