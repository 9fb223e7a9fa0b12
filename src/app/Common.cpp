#include "app/Common.h"

#include "app/BGMusic.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/scenes/SceneController.h"
#include "app/scenes/UIFogBoard.h"
#include "data/DataServices.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/base/RecordPtr.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/device/Device.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/touch/WaitsUntilSeen.h"

COMPONENT(Common)

namespace {

constexpr int FramesPerSecond = 45;
constexpr float LowestScreen = 768;  // height of the smallest screen in UI units; the layouts are made for it

// The classes for network and input must not depend on scenes and panels. These callbacks tell them what they need to
// know about the current scene and the open panels.
void SetCallbacksOfLowerLayers() {
  Requests::IsOwnTribeShown = Common::CheckCurrentMyTribe;
  Requests::IsInBattle = [] { return SceneController::Current && SceneController::Current->IsBattle(); };
  WaitsUntilSeen::IsCovered = Opened::IsCovered;
  WaitsUntilSeen::IsBehindCurtain = UIFogBoard::HidesScene;
}

}  // namespace

// Sets up the device, and listens to the events that concern all scenes.
void Common::Created() {
  if (!RegisterOrDestroy()) return;  // there is a Common already
  Engine::FrameRate = FramesPerSecond;
  Device::KeepLandscape();
  Device::KeepAwake(true);
  if (Device::Kind() != DeviceKind::DeveloperTool) AutoPilot = false;  // only developers may let the game play itself
  SetCallbacksOfLowerLayers();  // lets the network and the input ask about the scene
  // Common listens to OnGetRankListData before any panel does. So the new rank list is stored already when a panel that
  // shows it receives the event.
  Listen(BattleMessages::OnGetRankListData, &Common::UpdateTribeRankInfos);
  Listen(Engine::OnSceneLoaded, [](const std::string& name) { Log::Write(LogLevel::Log, "Scene " + name); });
  // Plays the common click sound, unless the click causes another sound, such as that of a closing panel.
  Listen(Touches::OnUnheardClick, [this] {
    if (!UIManager::IsAnyClosingWithSound()) PlaySound(AudioOnClick);
  });
  Listen(Engine::OnFrameEnd, FreeRecords);
  Listen(Engine::OnFrameEnd, Notifications::ShowNext);
  Listen(CommonNetwork::OnPayOrderResult, [this] { IsStorePaying = false; });
  Listen(CommonNetwork::OnReturnToLogin, [this] { SetCurMapType(MapType::None); });
}

// Handles the Back key: usually closes the topmost panel or, if no panel is open, lets the scene decide.
void Common::Step(float) {
  if (!Touches::WentBack()) return;
  // Marks panels that open now as opened by the player. Panels that open by themselves ignore taps at first.
  const Touches::ByPlayer by_player;
  if (IsPointerCovering || UIFogBoard::HidesScene() || Opened::CloseTopmost()) return;
  if (SceneController::Current) SceneController::Current->OnBackKey();
}

void Common::SetCurGameState(GameState state) {
  if (m_cur_game_state == state) return;
  m_cur_game_state = state;
  if (BGMusic::Instance) BGMusic::Instance->PlayBGM();
  OnGameStateChanged();
}

void Common::SetCurMapType(MapType map_type, int target_id, bool auto_open) {
  CurMapType = map_type;
  CurMapTargetID = target_id;
  ChildboardAutoOpen = auto_open;
}

void Common::UpdateTribeRankInfos(TribeRankType rtype, const std::vector<TribeRankInfo>& ranks) {
  if (!ranks.empty()) TribeRankInfos[rtype] = ranks;
}

void Common::RefreshBuildingDataFromNetwork(int tribe_inst_id, int building_proto_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!tribe) return;
  for (const BuildingInst* each : tribe->FindBuildingInstsByProtoID(building_proto_id)) {
    BuildingMessages::SubmitGetBuildingByID(each->ID);
  }
}

bool Common::EnablePaymentState() const { return EnablePayment || Device::Kind() == DeviceKind::DeveloperTool; }
bool Common::IsMobileDevice() { return Device::IsPhone(); }
void Common::QuitApplication() { Engine::Quit(); }

bool Common::CheckCurrentMyTribe() {
  const TribeInst* shown = SceneController::Current ? SceneController::Current->ShownTribe() : nullptr;
  return shown && shown->ID == AccountInfo::TribeInstID;
}

// Reads the static tables when they are needed for the first time.
void Common::LoadTablesIfNeeded() {
  LocalDataManager& manager = LocalDataManager::Instance();
  if (manager.IsInitialized()) return;
  const auto time_now = [] { return CommonManager::CurDateTime().Format("HH:mm:ss"); };
  Log::Write(LogLevel::Log, "Start InitialLocalData, " + time_now());
  // Lets the tables use the time of the game servers instead of the time of this device.
  DataServices::CurDateTime = CommonManager::CurDateTime;
  manager.LoadData();
  Log::Write(LogLevel::Log, "Finish LocalDataManager.Instance.Initialize, " + time_now());
  manager.DataBank().MainTaskList();  // builds this list now instead of at its first use
}

float Common::ScreenHeight() { return Screen::Units().y; }
float Common::ScreenScaleRate() { return ScreenHeight() / LowestScreen; }
bool Common::IsPad() { return ScreenHeight() > LowestScreen; }

float Common::RootScale() { return SceneController::Current ? 1 / SceneController::Current->Scale() : 1; }

SceneObject* Common::UILayer() const {
  return SceneController::Current ? SceneController::Current->GetUILayer() : nullptr;
}

// Shows the curtain, which is the fog between two scenes, as a child of `fog_root`.
UIFogBoard* Common::ShowFogBoard(SceneObject* fog_root, Curtain curtain) {
  if (!fog_root) return nullptr;
  if (!m_curtain) {
    m_curtain = PrefabFogBoard.Create(fog_root);
    if (!m_curtain) return nullptr;
  }
  SceneObject& board = m_curtain->Object();
  board.SetParent(fog_root);
  board.Position = {};
  board.Scale = {1, 1, 1};
  m_curtain->SetVisible(true);
  m_curtain->Create(/*fill_window=*/curtain == Curtain::Closed);  // a closed curtain fills the window with fog
  return m_curtain.Get();
}
