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

// Hides the scene behind a curtain until the player's village is loaded.
void HomeManager::Created() {
  LogLine("HomeManager Awake Start");
  Instance = this;
  SceneController::Created();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed)) curtain->ShowTips(true);
  ListenToBuildings();
  // Starts the construction of new buildings before the client disconnects or the scene ends.
  Listen(CommonNetwork::OnBeforeDisconnect, &HomeManager::ConfirmBuildingPlaces);
  Listen(Engine::OnSceneEnd, &HomeManager::ConfirmBuildingPlaces);
  Listen(BattleMessages::OnGetPKTribeListData, [this](const std::vector<TribeInst*>& tribes) {
    PKTargetTribeList.assign(tribes.begin(), tribes.end());
    // Remembers the player's rank, because he gets new opponents when it changes.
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
  SceneObject::Create("HeartTick", &Object())->Add<CommonHeartTick>();  // watches the connection from now on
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

// Closes the curtain and then loads the village of the given tribe. The first village is loaded immediately, as the
// curtain is still closed.
void HomeManager::ReloadTribe(int tribe_inst_id, IslandInst* island_inst) {
  LogLine("Start ReloadTribe. ");
  if (tribe_inst_id == m_tribe_id || !WorldManager::Instance) return;
  SetTribe(tribe_inst_id, island_inst);
  UIFogBoard* curtain = FinishInitialHome ? PutUpCurtainForVisit() : nullptr;
  if (!curtain) return LoadChosenVillage();
  curtain->AnimatedFillWindow();
  curtain->WhenFinished(*this, &HomeManager::LoadChosenVillage);
}

void HomeManager::ReloadOwnTribeAtOnce() {
  if (IsOwnTribeShown() || !WorldManager::Instance) return;
  SetTribe(AccountInfo::TribeInstID, nullptr);
  LoadChosenVillage();
}

// Chooses the tribe whose village LoadChosenVillage will load.
void HomeManager::SetTribe(int tribe_inst_id, IslandInst* island_inst) {
  ConfirmBuildingPlaces();
  m_tribe_id = tribe_inst_id;
  OnSetTribe(m_tribe_id);
  m_cur_bind_island = island_inst;
  m_seconds_since_boats = SecondsBetweenBoats - SecondsToFirstBoat;
  m_tick = IsOwnTribeShown() ? Every(1, &HomeManager::Tick) : TimedCall();
}

void HomeManager::OnClickBackHome() { ReloadTribe(AccountInfo::TribeInstID); }

// Loads the village of the tribe that SetTribe has chosen, and then opens the curtain.
void HomeManager::LoadChosenVillage() {
  const bool is_first = !FinishInitialHome;  // no village has been loaded yet
  ShowChosenVillage();
  if (is_first) {
    SceneObject::Create("OrderManager", &Object())->Add<OrderManager>();
    OnFirstTribeLoaded();  // the derived class creates the MissionManager here
  }
  ShowTribeInfo();
  // Informs CommonNetwork, and then the listeners of the event that has the same name.
  CommonNetwork::Instance->OnHomeLoadTribeFinish();
  OnHomeLoadTribeFinish();
  if (UIFogBoard* curtain = Common::Instance->FogBoard()) curtain->AnimatedClearWindow();
  LogLine("Finish ReloadTribe. ");

  if (is_first) FinishFirstLoad();
  // Village and sea map share one camera. If the map is open, the camera stays there. Otherwise it now moves to the
  // main building of the village.
  if (m_cur_show_map) return;
  WorldManager& world = *WorldManager::Instance;
  if (world.HomeList[VillageTeam]) world.GlideTo(*world.HomeList[VillageTeam]);
  UpdateBtnStatus(/*is_map=*/false);
}

// Replaces the buildings and people of the village by those of the chosen tribe. If the scene has not shown a village
// before, also prepares the scene.
void HomeManager::ShowChosenVillage() {
  WorldManager& world = *WorldManager::Instance;
  const bool is_first = !FinishInitialHome;
  if (is_first) world.InitialWorld(m_tribe_id, /*scene_name=*/"");  // the name has an effect only in battles
  world.LoadScene(m_tribe_id, /*att_tribe_inst_id=*/0);             // creates the buildings and people
  // If there was no connection when the player left his village, the places of new buildings are still unconfirmed.
  ConfirmBuildingPlaces();
  SetShown(FrontRoot, IsOwnTribeShown());
  SetShown(MineEggRoot, IsOwnTribeShown());  // the rock with eggs
  // Removes the tribute boats of the previous village.
  for (const Ref<TributeBoat>& boat : {m_boat_woods, m_boat_money}) {
    if (boat) boat->Object().Destroy();
  }
}

// A new building waits until the player confirms its place, and is only built then. Leaving the village confirms the
// places of all new buildings.
void HomeManager::ConfirmBuildingPlaces() {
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

// Switches between the village and the sea map, which share one camera. On the map, the camera returns to its last
// place.
void HomeManager::SetCamera(bool show_map) {
  WorldManager* world = WorldManager::Instance.Get();
  if (show_map == m_cur_show_map || !world || !MapUILayer) return;
  m_cur_show_map = show_map;
  if (show_map) {
    ConfirmBuildingPlaces();  // starts the construction of new buildings
    world->LendCamera(*MapUILayer, m_last_mapcam_pos);
  } else {
    m_last_mapcam_pos = world->CameraPos();
    const Building* home = world->HomeList[VillageTeam].Get();
    world->RecallCamera(home ? home->CurWorldPos().x : 0);
  }
  const Common::GameState state = show_map ? Common::GameState::Map : Common::GameState::Home;
  ShowGameState(state);                      // shows or hides the sea map
  UpdateBtnStatus(show_map);                 // shows or hides the buttons for a visit to another tribe
  Common::Instance->SetCurGameState(state);  // stores the state, and changes the music
}

// --- tribute and power ---

// Called each second while the player's own village is loaded. Sends boats with tribute, and updates the tribe's power.
void HomeManager::Tick() {
  const TribeInst* tribe = MyTribe();
  if (!tribe) return;
  ++m_seconds_since_boats;
  if (m_seconds_since_boats >= SecondsBetweenBoats) {
    m_seconds_since_boats = 0;
    RefreshIslandTributes();
  }
  const bool is_power_due = tribe->CanRefreshPowerByTime() && tribe->RemainRefreshPowerTime() <= 0;
  if (is_power_due) StoreMessages::SubmitRefreshTribePower(m_tribe_id);
}

void HomeManager::RefreshIslandTributes() {
  const WorldManager& world = *WorldManager::Instance;
  if (!m_boat_woods) m_boat_woods = CreateTributeBoat(ProductType::Woods, world.RootPath1);
  if (!m_boat_money) m_boat_money = CreateTributeBoat(ProductType::Money, world.RootPath2);
}

// Sends a boat with tribute along the path, if the player's islands owe him enough of this product. Otherwise returns
// null.
TributeBoat* HomeManager::CreateTributeBoat(ProductType ptype, const std::vector<Ref<SceneObject>>& path) {
  if (!TributeBoat::IsTributeDue(*MyTribe(), ptype)) return nullptr;
  TributeBoat* boat = PrefabTributeBoat.Create(WorldManager::Instance->AvatarRoot.Get());
  if (!boat) return nullptr;
  std::vector<Vec3> points;
  for (const Ref<SceneObject>& each : path) {
    Vec3 point = each->Position;
    // In the scene file, the path fits a screen that is 768 units high. Adapts it to the height of this screen.
    point.y *= Common::ScreenScaleRate();
    points.push_back(point);
  }
  boat->Create(ptype, std::move(points));
  return boat;
}

// --- buildings ---

// Reacts to changes of buildings: for example, shows the experience that the tribe gets for an upgrade.
void HomeManager::ListenToBuildings() {
  const auto find_building = [](int building_inst_id) {
    return WorldManager::Instance ? WorldManager::Instance->FindBuildingByInstID(building_inst_id) : nullptr;
  };
  Listen(BuildingMessages::OnBuildStepEnded, [find_building](int building_inst_id) {
    if (Building* building = find_building(building_inst_id)) building->FinishBuild();  // raises OnBuildingFinishBuild
  });
  Listen(BuildingMessages::OnBuildingStartUpgradeData, [find_building](BuildingInst* inst, bool has_started) {
    if (has_started && inst && find_building(inst->ID)) OnBuildingQueueUpdated();
  });
  Listen(BuildingInfo::OnBuildingUpgrade, [this, find_building](const BuildingInst& inst) {
    Building* building = find_building(inst.ID);
    if (!building) return;
    const int old_grade = inst.Grade - 1;  // the experience for an upgrade depends on it
    ShowAddExpByType(*building, TribeExpEvent::UpgradeBuilding, old_grade);
    OnBuildingQueueUpdated();
  });
  Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
    const bool was_upgrade = building.CurStateMachine.PrevState() == BuildingUpgradeState::Instance();
    if (!was_upgrade) {  // for an upgrade, OnBuildingUpgrade has already shown the experience
      constexpr int FirstGrade = 1;
      // If the player has paid diamonds to finish the building, waits until the server has accepted this.
      Requests::OnceLocalChangeIsConfirmed([self = Ref(*this), site = Ref(building)] {
        if (self && site) self->ShowAddExpByType(*site, TribeExpEvent::CreateBuilding, FirstGrade);
      });
    }
    OnBuildingQueueUpdated();
  });
  Listen(Building::OnBuidDestroied, [] { OnBuildingQueueUpdated(); });
  Listen(BuildingMessages::OnProductMadeNow, [] { BuildingFactory::OnBuildingFactoryResourceChange(); });
  Listen(BuildingMessages::OnCreateNewBuildingData, &HomeManager::OnCreateNewBuildingData);
}

void HomeManager::TryUpgrade(Building& building) {
  const BuildingGradeGrowthData* next = building.MyNextGrowthData();
  if (!next || !MyTribe()) return;
  const ProductStacks missing = MyTribe()->ShortOfStorage(next->NeedResources());
  if (missing.empty()) return building.DoUpgrade();
  const ProductData* first = missing.front().MyData();
  // Also true if the product is unknown (null), because the text "NotEnoughProduct" needs its name.
  const bool lacks_money_or_wood =
      !first || first->MyType() == ProductType::Money || first->MyType() == ProductType::Woods;
  if (lacks_money_or_wood) {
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

// Closes open panels and the sea map, and shows the player a building in the village.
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
