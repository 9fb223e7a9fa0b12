#include "ui/home/HomeScreen.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/draw/Screen.h"
#include "platform/ui/DisplayText.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/UIBuilding.h"
#include "ui/home/DevelopManager.h"
#include "ui/home/buttons/UIBtnBuildingTitle.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UIPopTribeUpgrade.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/social/SocialButtons.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/UIBoadcast.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"
#include "world/scenery/MineEggBlock.h"
#include "world/scenery/TributeBoat.h"

COMPONENT(HomeScreen)

// Opens a panel for the building. `panel` is the template from which the panel is created.
UIGameBehavier* UIManager::ShowMakeupOperation(Building& building, const Template<SceneObject>& panel) {
  SceneObject* created = panel.Create(Common::Instance->UILayer());
  if (created) UIManager::IgnoreEarlyTaps(*created);
  UIBuilding* opened = created ? created->Get<UIBuilding>() : nullptr;
  if (opened) opened->Create(building);
  return opened;
}

void HomeScreen::Created() {
  Instance = this;
  HomeManager::Created();
  ListenForUpgradeArrows();
  ListenForGains();
  Listen(OnHomeLoadTribeFinish, &HomeScreen::ReplaceMapFogByCurtain);
  Listen(BattleMessages::OnCheckTribePKValiabelData, &HomeScreen::OnCheckTribePKValiabelData);
  Listen(BuildingMessages::OnTryGetWorkRewardData, &HomeScreen::OnTryGetWorkRewardData);
}

void HomeScreen::Start() {
  if (!UITaskBoardRoot) UITaskBoardRoot = PrefabUITaskBoard.Create(MapUILayer.Get());
  HomeManager::Start();
}

void HomeScreen::OnFirstTribeLoaded() {
  if (!DevelopManager::Instance) PrefabDevelopManager.Create(&Engine::Root());
  PrefabMissionManager.Create(&Object());
  UIBoadcast::CreateBoardcast();
}

// --- the heads-up display ---

UITribeInfo* HomeScreen::UITribeInfoRoot() {
  if (!m_tribe_info) ShowTribeInfo();
  return m_tribe_info.Get();
}

void HomeScreen::ShowTribeInfo() {
  if (!m_tribe_info) m_tribe_info = PrefabUITribeInfoHome.Create(GetUILayer());
  if (m_tribe_info) m_tribe_info->Initial(TribeInstID(), Common::Instance->CurGameState());
}

void HomeScreen::ShowGameState(Common::GameState state) {
  if (UITribeInfo* display = UITribeInfoRoot()) display->ChangeGameState(state);
  SetShown(UITaskBoardRoot, state == Common::GameState::Map);
  if (UITaskBoardRoot && state != Common::GameState::Map) UITaskBoardRoot->CloseUI();
}

// Lets an icon of diamonds, money or wood fly from a place in the world to its counter on the heads-up display.
void HomeScreen::ShowFloatUpResources(int product_id, Vec3 from) {
  constexpr float FlyingTime = 1.25f;
  if (!m_tribe_info) return;
  const auto object_of = [](const Ref<Sprite>& icon) { return icon ? &icon->Object() : nullptr; };
  if (product_id == CommonManager::DiamondProductID) {
    Common::CreateFlyingEffectDiamond(FlyingTime, from, object_of(m_tribe_info->UISpriteIconDiamond));
  } else if (product_id == CommonManager::MoneyProductID) {
    Common::CreateFlyingEffectMoney(FlyingTime, from, object_of(m_tribe_info->UISpriteIconMoney));
  } else if (product_id == CommonManager::WoodsProductID) {
    Common::CreateFlyingEffectWoods(FlyingTime, from, object_of(m_tribe_info->UISpriteIconWoods));
  }
}

// --- the sea map ---

namespace {

// Returns the row ID of the first task of that type, and of that event type if one is given. Returns 0 if there is
// none.
int FirstTaskOfType(TaskType type, std::optional<TaskEventType> event = {}) {
  for (const TaskData* task : DataBank().GetTasksByType(type, /*only_top=*/false)) {
    if (!event || task->MyEventType() == *event) return task->ID;
  }
  return 0;
}

// Returns the ID of the task for the battle's activity. If there is none, returns the ID of the first activity's task.
int TaskOfActivity(const BattleInfo& battle) {
  for (const TaskData* task : DataBank().GetTasksByType(TaskType::Act, /*only_top=*/false)) {
    if (battle.CurPlayerInst && task->BindID == battle.CurPlayerInst->ProtoID) return task->ID;
  }
  return FirstTaskOfType(TaskType::Act);
}

// Returns the next level of the same difficulty, if the victory has unlocked it. Otherwise returns null.
const TaskData* LevelUnlockedBy(const TaskData& won, const TribeInst& tribe) {
  for (const TaskData* next : DataBank().GetTasksByParent(won.ID)) {
    const TaskInst* record = tribe.FindTaskInstByProtoID(next->ID);
    const bool is_new = record && record->FinishStars <= 0 && TaskInfo::ValidTaskByMasterGrade(tribe.ID, next->ID);
    const bool has_same_difficulty = next->Levels == won.Levels;
    if (is_new && next->IsChapterChild() && has_same_difficulty) return next;
  }
  return nullptr;
}

// Returns the ID of the task that the sea map shows after a battle for `task`.
int TaskToShowAfter(const TaskData& task, const BattleInfo& battle, const TribeInst& tribe) {
  if (task.MyType() == TaskType::Elite) return FirstTaskOfType(TaskType::EliteHost);  // elite levels share one place
  // After a level of an expedition, the map opens at the island.
  if (task.MyEventType() == TaskEventType::Explorer) {
    const TaskData* island = DataBank().FindTaskParentByType(task.ID, TaskType::Island);
    return island ? island->ID : 0;
  }
  const bool is_first_victory = task.IsChapterChild() && battle.FinishStars > 0 && battle.IsOnNewGround;
  const TaskData* next = is_first_victory ? LevelUnlockedBy(task, tribe) : nullptr;
  if (!next) return task.ID;
  const bool is_new_chapter = next->Chapter != task.Chapter;
  return is_new_chapter ? next->Chapter : next->ID;
}

}  // namespace

// Chooses the place at which the sea map opens after a battle. Returns nothing if the player returns to his village.
std::optional<HomeScreen::MapPlace> HomeScreen::PlaceAfterBattle(const BattleInfo& battle, const TribeInst& tribe) {
  if (battle.IsReplay) return std::nullopt;
  const auto if_from_map = [&battle](MapType type, int target_id) {
    return battle.IsFromMap ? std::optional(MapPlace{type, target_id}) : std::nullopt;
  };
  switch (battle.CurCombatType) {
    case CombatType::Task: {
      const TaskData* task = DataBank().TaskDB.Find(battle.TargetID);
      const bool is_tutorial = task && task->ID <= CommonManager::FirstTaskProtoID;
      if (!task || is_tutorial) return std::nullopt;
      return MapPlace{MapType::Task, TaskToShowAfter(*task, battle, tribe)};
    }
    case CombatType::Island:
      // CurMapTargetID is the island of the battle. The sea map has set it when the player chose the island there.
      return MapPlace{MapType::Island, Common::Instance->CurMapTargetID};
    case CombatType::Act:
      return MapPlace{MapType::Task, TaskOfActivity(battle)};
    case CombatType::Pirate: {
      const TaskInst* route = TaskInfo::GetInst(battle.BindTaskInstID);
      return MapPlace{MapType::Boat, route ? route->ProtoID : 0};
    }
    case CombatType::ThreeStar:
      return MapPlace{MapType::Task, FirstTaskOfType(TaskType::StarHost)};
    case CombatType::PK:
      return if_from_map(MapType::Task, FirstTaskOfType(TaskType::PKRank));
    case CombatType::HelpMe: {
      // The battle was for another player, who has asked for help on an expedition. The map shows the island where
      // expeditions take place.
      const int island_id = FirstTaskOfType(TaskType::Island, TaskEventType::Explorer);
      return if_from_map(MapType::Task, island_id);
    }
    case CombatType::Train:
      return if_from_map(MapType::None, 0);  // opens the map without choosing a place on it
    default:
      return std::nullopt;
  }
}

// Fills the sea map, and opens it if the player returns there after a battle.
void HomeScreen::OnHomeInitialized() {
  if (UITaskBoardRoot) UITaskBoardRoot->InitialTaskList();
  BattleInfo& battle = BattleInfo::Instance();
  const std::optional<MapPlace> place =
      battle.NextPlaceID > 0 ? MapPlace{MapType::Task, battle.NextPlaceID} : PlaceAfterBattle(battle, *MyTribe());
  if (!place) return;
  // Keeps the item for which the player has fought: ShowMap can reset it, but MapGuide::ReturnToWarrior needs it later.
  const int product_id = battle.FromProductID, avatar_inst_id = battle.FromAvatarInstID, slot = battle.FromItemSlot;
  ShowMap(place->Type, place->TargetID);
  battle.SaveProductInfo(product_id, avatar_inst_id, slot);
  const TaskInst* shown = place->Type == MapType::Task ? MyTribe()->FindTaskInstByProtoID(place->TargetID) : nullptr;
  const bool is_island = shown && shown->MyData()->MyType() == TaskType::Island;
  if (is_island && UITaskBoardRoot) UITaskBoardRoot->TryPointNextChildTask(*shown);
}

// Returns from the sea map or from another tribe to the player's village. In the player's village, opens the hero
// panel, which has a button that ends the game.
void HomeScreen::OnBackKey() {
  if (m_tribe_info && (CurShowMap() || !IsOwnTribeShown())) return m_tribe_info->OnClickBackToHome();
  UIManager::ShowUIMyHero();
}

// Returns a place for warnings where they usually do not cover other messages or the board with chat and mail.
Vec3 HomeScreen::PlaceOfWarnings() const {
  constexpr Vec3 PlaceAboveNewGrade{0, 120, 0}, ShiftForMarquee{70, 44, 0};
  constexpr float BesideSocialBoard = 756;  // distance from the left edge of the screen to the middle of a warning

  // Warnings about newly unlocked buildings can appear while the message about the new grade is still open.
  if (UIManager::Find<UIPopTribeUpgrade>()) return PlaceAboveNewGrade;
  const UIBoadcast* marquee = UIManager::Find<UIBoadcast>();
  const bool is_marquee_visible = marquee && marquee->IsRunning() && m_tribe_info && m_tribe_info->IsVisible();
  Vec3 place = HomeManager::PlaceOfWarnings() + (is_marquee_visible ? ShiftForMarquee : Vec3());
  if (UISNSBoard::Current()) place.x = std::max(place.x, BesideSocialBoard - Screen::Units().x / 2);
  return place;
}

// Closes open panels, and shows the sea map. MapType::None opens it at the place that was chosen earlier, or else at
// the next level to win.
void HomeScreen::ShowMap(MapType maptype, int target_id) {
  UIManager::ClearUIs();
  if (!UITaskBoardRoot) return;
  if (maptype != MapType::None) Common::Instance->SetCurMapType(maptype, target_id, /*auto_open=*/true);
  // Ends a visit to another tribe, because the map shows the tasks of the player's own tribe.
  ReloadOwnTribeAtOnce();
  SetCamera(/*show_map=*/true);
  UITaskBoardRoot->ShowTaskList();
}

UIFogBoard* HomeScreen::PutUpCurtain() {
  return CurShowMap() && UITaskBoardRoot ? UITaskBoardRoot->PutUpCurtain() : HomeManager::PutUpCurtain();
}

void HomeScreen::ReplaceMapFogByCurtain() {
  if (!FinishInitialHome || !CurShowMap() || !UITaskBoardRoot) return;
  Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed);
  UITaskBoardRoot->LiftFogBoard();
}

// --- visiting ---

// Shows the buttons for a visit in another tribe's village. The player can only attack if he has come from an island.
void HomeScreen::UpdateBtnStatus(bool is_map) {
  const bool is_visiting = !is_map && !IsOwnTribeShown();
  const bool can_attack = is_visiting && m_cur_bind_island;
  SetShown(UIBtnBackHome, is_visiting);
  SetShown(UIBtnAddOrDeFriending, is_visiting);
  if (is_visiting && UIBtnAddOrDeFriending) UIBtnAddOrDeFriending->Initial(TribeInstID());
  SetShown(UIBtnStartBattle, can_attack);
  if (!can_attack || !UIPriceBattle) return;
  const ProductStack price = m_cur_bind_island->GetBattlePrice();
  UIPriceBattle->Create(price);
  SetShown(UIPriceBattle, price.Count > 0);
}

void HomeScreen::OnClickStartBattle() {
  if (m_cur_bind_island) TryStartBattleIsland(*m_cur_bind_island);
}

void HomeScreen::TryStartBattleIsland(IslandInst& island) {
  m_cur_bind_island = &island;
  PayOrOfferDiamonds(*this, {island.GetBattlePrice()},
                     [this, id = island.ID, owner = island.TargetID](PayWith pay_with) {
                       m_is_target_being_checked = true;
                       m_battle_use_diamond = pay_with == PayWith::GoodsAndDiamonds;
                       BattleMessages::SubmitCheckTribePKValidate(id, owner);
                     });
}

// Handles the server's answer to TryStartBattleIsland. Starts the battle if the server allows it. Otherwise says that
// the player of the other tribe is online, which protects the tribe.
void HomeScreen::OnCheckTribePKValiabelData(int island_inst_id, int /*tribe_inst_id*/, bool valid) {
  const bool is_target = m_cur_bind_island && m_cur_bind_island->ID == island_inst_id;
  if (!is_target || !m_is_target_being_checked) return;
  m_is_target_being_checked = false;
  if (valid) {
    BattleInfo::Instance().BeginCombatIslandTribe(island_inst_id, m_battle_use_diamond);
  } else {
    Warn("PKTribeOnline");
  }
}

// --- the golden arrows above buildings that can be upgraded ---

// Updates the golden arrows after all events that may change them.
void HomeScreen::ListenForUpgradeArrows() {
  const auto update = [this] { RequestArrange(); };
  Listen(OnBuildingQueueUpdated, update);
  Listen(TribeInfo::OnTribeProductsAdd, update);
  Listen(TribeInfo::OnTribeProductsUse, update);
  Listen(BuildingMessages::OnGetStorageInstData, update);
  Listen(RecordEvents::OnGetBuildingInstData, update);
  Listen(BuildingInfo::OnBuildingChangeState, update);
  Listen(TribeInst::OnTribeInstUpgrade, update);
  Listen(UIBtnBuildingTitle::OnUIBtnBuildingTitleCreated, update);
  Listen(UIBtnBuildingTitle::OnUIBtnBuildingTitleStatusChange, update);
}

// Shows a golden arrow above each building of the player that can be upgraded now, and hides the other arrows.
void HomeScreen::Arrange() {
  if (!IsOwnTribeShown() || !WorldManager::Instance) return;
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) {
    UIBtnBuildingTitle* title = each && each->TitleItem() ? each->TitleItem()->Get<UIBtnBuildingTitle>() : nullptr;
    if (title) title->SetUpgradeStatus(each->MyTribe() == MyTribe() && each->CanUpgradeNow());
  }
}

// --- messages about gains ---

// Shows messages about gains, such as a new grade of the tribe or goods from a purchase.
void HomeScreen::ListenForGains() {
  Listen(TribeInst::OnTribeInstUpgrade, [](TribeInst& tribe, int old_grade, int grade) {
    if (tribe.ID == AccountInfo::TribeInstID) UIManager::ShowPopTribeUpgrade(old_grade, grade);
  });
  Listen(TribeInst::OnTribeInstPlusVIP, [](TribeInst& tribe) {
    if (tribe.ID == AccountInfo::TribeInstID) UIManager::ShowVipPlus();
  });
  Listen(TribeInst::OnTribeInstPopGradeUp, &HomeScreen::OnTribeInstPopGradeUp);  // a neighbour's new rank of popularity
  Listen(BuildingMessages::OnRecycleBuildingData,
         [](int, bool, const ProductStacks& products) { UIManager::ShowPopGetReward(products); });
  Listen(BuildingMessages::OnRecycleStorageData,
         [](int, int, bool, const ProductStacks& products) { UIManager::ShowPopGetReward(products); });
  Listen(StoreMessages::OnSendPurchaseOrderCompleteData,
         [](int, const std::string& code, const std::optional<ProductStack>& product) {
           const GoodsData* goods = DataBank().GetGoodsDataByCode(code);
           if (goods && product) UIManager::ShowPurchaseCompleted(*goods, *product);
         });
  Listen(AvatarMessages::OnAvatarInstFinishUpgradeData, &HomeScreen::OnAvatarInstFinishUpgradeData);
}

// Tells the player that a neighbouring tribe has reached a new rank of popularity. The neighbours of a tribe are its
// child tribes.
void HomeScreen::OnTribeInstPopGradeUp(TribeInst& tribe, int /*old_grade*/, int grade) {
  if (tribe.ParentID != TribeInstID()) return;
  const std::string& rank = Texts::Get("PopGrade" + std::to_string(grade));
  CommonNetwork::BeginWarning(FormatText(Texts::Get("PopGradeUpgrade"), DisplayName(tribe.Name), rank), Color());
}

// Shows the new grade of an avatar whose training the player has finished with diamonds.
void HomeScreen::OnAvatarInstFinishUpgradeData(bool ret, AvatarInst* avatar, bool use_diamond) {
  if (ret && use_diamond && avatar && avatar->Permanent && avatar->IsMine()) {
    UIManager::ShowUIAvatarUpdate(*avatar);
  }
}

// Shows the rewards for finished work: their icons drop from the building and then fly to the menu.
void HomeScreen::OnTryGetWorkRewardData(const ProductStacks& reward_list) {
  constexpr float DistanceOfIcons = 100;
  if (reward_list.empty()) return;
  const Ref<GameBehaviour> building = m_wait_to_reward_target;
  m_wait_to_reward_target = nullptr;
  if (!building) return;
  Vec3 place{building->BodyRect.x / 2, building->BodyRect.y / 2, 0};  // the middle of the building
  for (const ProductStack& each : reward_list) {
    EffectBase* drop = EffectManager::CreateEffect(PrefabEffectDropIcon, &building->Object(), place);
    place.y += DistanceOfIcons;
    if (!drop || !each.MyData()) continue;
    drop->Create(each.MyData()->Icon);
    ListenOnce(drop->OnEffectInstBeforeDestroy, [this, icon = each.MyData()->Icon](EffectBase& dropped) {
      FlyToBag(icon, dropped.Object().WorldPosition());
    });
  }
}

// Lets the icon of a product fly to the button of the menu, because no object is called "PrefabUIBtnBag(Clone)".
void HomeScreen::FlyToBag(const std::string& icon, Vec3 from) {
  SceneObject* bag = SceneObject::Find("PrefabUIBtnBag(Clone)");
  if (!bag && m_tribe_info && m_tribe_info->UIBtnHomeCorner) bag = &m_tribe_info->UIBtnHomeCorner->Object();
  Sprite* item = PrefabFlyingProductItem.Create(bag);
  if (!item) return;
  item->SetSprite(icon);
  item->Object().SetWorldPosition(from);
  item->Listen(TweenPosition::Begin(item->Object(), 1, Vec3()).OnEnd, [item] { item->Object().Destroy(); });
}
