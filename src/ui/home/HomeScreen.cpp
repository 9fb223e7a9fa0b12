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
  ListenForUpgradeMarks();
  ListenForNews();
  Listen(OnHomeLoadTribeFinish, &HomeScreen::TakeCurtainFromMap);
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

int FirstTaskOfType(TaskType type, std::optional<TaskEventType> event = {}) {
  for (const TaskData* task : DataBank().GetTasksByType(type, false)) {
    if (!event || task->MyEventType() == *event) return task->ID;
  }
  return 0;
}

// The world boss and a hunt have a place each. A hunt whose time is over may have left nothing but the player's part.
int TaskOfActivity(const BattleInfo& ticket) {
  for (const TaskData* task : DataBank().GetTasksByType(TaskType::Act, false)) {
    if (ticket.CurPlayerInst && task->BindID == ticket.CurPlayerInst->ProtoID) return task->ID;
  }
  return FirstTaskOfType(TaskType::Act);
}

// By itself the map opens at the hardest level that is not won, so one that the victory has opened is asked for. Null
// for none.
const TaskData* LevelOpenedBy(const TaskData& won, const TribeInst& tribe) {
  for (const TaskData* next : DataBank().GetTasksByParent(won.ID)) {
    const TaskInst* record = tribe.FindTaskInstByProtoID(next->ID);
    const bool is_new = record && record->FinishStars <= 0 && TaskInfo::ValidTaskByMasterGrade(tribe.ID, next->ID);
    if (is_new && next->IsChapterChild() && next->Levels == won.Levels) return next;
  }
  return nullptr;
}

// Where the map has this task, or else what has opened with it.
int TaskToShowAfter(const TaskData& task, const BattleInfo& ticket, const TribeInst& tribe) {
  if (task.MyType() == TaskType::Elite) return FirstTaskOfType(TaskType::EliteHost);
  if (task.MyEventType() == TaskEventType::Explorer) {
    const TaskData* island = DataBank().FindTaskParentByType(task.ID, TaskType::Island);
    return island ? island->ID : 0;
  }
  const bool may_open = task.IsChapterChild() && ticket.FinishStars > 0 && ticket.IsOnNewGround;
  const TaskData* next = may_open ? LevelOpenedBy(task, tribe) : nullptr;
  if (!next) return task.ID;
  return next->Chapter == task.Chapter ? next->ID : next->Chapter;
}

}  // namespace

// One comes back to where one fought, however that ended.
std::optional<HomeScreen::MapPlace> HomeScreen::PlaceAfterBattle(const BattleInfo& ticket, const TribeInst& tribe) {
  if (ticket.IsReplay) return std::nullopt;  // one reads of battles at home, too
  const auto if_from_map = [&ticket](MapType type, int target_id) {
    return ticket.IsFromMap ? std::optional(MapPlace{type, target_id}) : std::nullopt;
  };
  switch (ticket.CurCombatType) {
    case CombatType::Task: {
      const TaskData* task = DataBank().TaskDB.Find(ticket.TargetID);
      if (!task || task->ID <= CommonManager::FirstTaskProtoID) return std::nullopt;
      return MapPlace{MapType::Task, TaskToShowAfter(*task, ticket, tribe)};
    }
    case CombatType::Island:
      return MapPlace{MapType::Island, Common::Instance->CurMapTargetID};
    case CombatType::Act:
      return MapPlace{MapType::Task, TaskOfActivity(ticket)};
    case CombatType::Pirate: {
      const TaskInst* route = TaskInfo::GetInst(ticket.BindTaskInstID);
      return MapPlace{MapType::Boat, route ? route->ProtoID : 0};
    }
    case CombatType::ThreeStar:
      return MapPlace{MapType::Task, FirstTaskOfType(TaskType::StarHost)};
    case CombatType::PK:
      return if_from_map(MapType::Task, FirstTaskOfType(TaskType::PKRank));
    case CombatType::HelpMe:
      return if_from_map(MapType::Task, FirstTaskOfType(TaskType::Island, TaskEventType::Explorer));
    case CombatType::Train:
      return if_from_map(MapType::None, 0);
    default:
      return std::nullopt;
  }
}

void HomeScreen::OnHomeInitialized() {
  if (UITaskBoardRoot) UITaskBoardRoot->InitialTaskList();
  BattleInfo& ticket = BattleInfo::Instance();
  const std::optional<MapPlace> place =
      ticket.NextPlaceID > 0 ? MapPlace{MapType::Task, ticket.NextPlaceID} : PlaceAfterBattle(ticket, *MyTribe());
  if (!place) return;
  // Opening the map makes the ticket forget what the battle was fought for.
  const int product_id = ticket.FromProductID, avatar_inst_id = ticket.FromAvatarInstID, slot = ticket.FromItemSlot;
  ShowMap(place->Type, place->TargetID);
  ticket.SaveProductInfo(product_id, avatar_inst_id, slot);
  const TaskInst* shown = place->Type == MapType::Task ? MyTribe()->FindTaskInstByProtoID(place->TargetID) : nullptr;
  const bool is_island = shown && shown->MyData()->MyType() == TaskType::Island;
  if (is_island && UITaskBoardRoot) UITaskBoardRoot->TryPointNextChildTask(*shown);
}

// From the sea map and from a visit it leads home, and from there out of the game.
void HomeScreen::OnBackKey() {
  if (m_tribe_info && (CurShowMap() || !IsOwnTribeShown())) return m_tribe_info->OnClickBackToHome();
  UIManager::ShowUIMyHero();
}

Vec3 HomeScreen::PlaceOfWarnings() const {
  constexpr Vec3 OverGrades{0, 120, 0}, OverMarquee{70, 44, 0};
  constexpr float BesideHub = 756;  // from the left edge, with room for half a long one

  if (UIManager::Find<UIPopTribeUpgrade>()) return OverGrades;  // each building that it unlocks says so
  const UIBoadcast* marquee = UIManager::Find<UIBoadcast>();
  const bool is_read = marquee && marquee->IsRunning() && m_tribe_info && m_tribe_info->IsVisible();
  Vec3 place = HomeManager::PlaceOfWarnings() + (is_read ? OverMarquee : Vec3());
  if (UISNSBoard::Current()) place.x = std::max(place.x, BesideHub - Screen::Units().x / 2);
  return place;
}

void HomeScreen::ShowMap(MapType maptype, int target_id) {
  UIManager::ClearUIs();
  if (!UITaskBoardRoot) return;
  if (maptype != MapType::None) Common::Instance->SetCurMapType(maptype, target_id, true);
  ReloadOwnTribeAtOnce();  // it is his sea, and most of what he does there is only allowed at home
  SetCamera(true);
  UITaskBoardRoot->ShowTaskList();
}

UIFogBoard* HomeScreen::LayFogBoard() {
  return CurShowMap() && UITaskBoardRoot ? UITaskBoardRoot->LayFogBoard() : HomeManager::LayFogBoard();
}

// The map's fog has hidden the loading of another tribe. What opens on him is the ordinary curtain.
void HomeScreen::TakeCurtainFromMap() {
  if (!FinishInitialHome || !CurShowMap() || !UITaskBoardRoot) return;
  Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed);
  UITaskBoardRoot->LiftFogBoard();
}

// --- visiting ---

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
                       m_is_waiting_check_valiable = true;
                       m_battle_use_diamond = pay_with == PayWith::GoodsAndDiamonds;
                       BattleMessages::SubmitCheckTribePKValidate(id, owner);
                     });
}

void HomeScreen::OnCheckTribePKValiabelData(int island_inst_id, int, bool valid) {
  if (!m_cur_bind_island || m_cur_bind_island->ID != island_inst_id) return;
  if (!std::exchange(m_is_waiting_check_valiable, false)) return;
  if (valid) {
    BattleInfo::Instance().BeginCombatIslandTribe(island_inst_id, m_battle_use_diamond);
  } else {
    Warn("PKTribeOnline");
  }
}

// --- the gold arrows ---

// However much changes in a frame, they are looked at once, at its end.
void HomeScreen::ListenForUpgradeMarks() {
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

void HomeScreen::Arrange() {
  if (!IsOwnTribeShown() || !WorldManager::Instance) return;
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) {
    UIBtnBuildingTitle* title = each && each->TitleItem() ? each->TitleItem()->Get<UIBtnBuildingTitle>() : nullptr;
    if (title) title->SetUpgradeStatus(each->MyTribe() == MyTribe() && each->CanUpgradeNow());
  }
}

// --- good news ---

void HomeScreen::ListenForNews() {
  Listen(TribeInst::OnTribeInstUpgrade, [](TribeInst& tribe, int old_grade, int grade) {
    if (tribe.ID == AccountInfo::TribeInstID) UIManager::ShowPopTribeUpgrade(old_grade, grade);
  });
  Listen(TribeInst::OnTribeInstPlusVIP, [](TribeInst& tribe) {
    if (tribe.ID == AccountInfo::TribeInstID) UIManager::ShowVipPlus();
  });
  Listen(TribeInst::OnTribeInstPopGradeUp, &HomeScreen::OnTribeInstPopGradeUp);
  Listen(BuildingMessages::OnRecycleBuildingData,
         [](int, bool, const ProductStacks& products) { UIManager::ShowPopGetReward(products); });
  Listen(BuildingMessages::OnRecycleStorageData,
         [](int, int, bool, const ProductStacks& products) { UIManager::ShowPopGetReward(products); });
  Listen(StoreMessages::OnSendPurchaseOrderCompleteData,
         [](int, const std::string& code, const std::optional<ProductStack>& product) {
           const GoodsData* goods = DataBank().GetGoodsDataByCode(code);
           if (goods && product) UIManager::ShowPurchaseCompleted(*goods, *product);  // else nothing has arrived
         });
  Listen(AvatarMessages::OnAvatarInstFinishUpgradeData, &HomeScreen::OnAvatarInstFinishUpgradeData);
}

void HomeScreen::OnTribeInstPopGradeUp(TribeInst& tribe, int, int grade) {
  if (tribe.ParentID != TribeInstID()) return;
  const std::string& rank = Texts::Get("PopGrade" + std::to_string(grade));
  CommonNetwork::BeginWarning(FormatText(Texts::Get("PopGradeUpgrade"), DisplayName(tribe.Name), rank), Color());
}

void HomeScreen::OnAvatarInstFinishUpgradeData(bool ret, AvatarInst* avatar, bool use_diamond) {
  if (ret && use_diamond && avatar && avatar->Permanent && avatar->IsMine()) {
    UIManager::ShowUIAvatarUpdate(*avatar);
  }
}

// The rewards drop from the building whose work has ended, and then fly to the bag.
void HomeScreen::OnTryGetWorkRewardData(const ProductStacks& reward_list) {
  constexpr float Gap = 100;
  GameBehaviour* target = reward_list.empty() ? nullptr : std::exchange(m_wait_to_reward_target, {}).Get();
  if (!target) return;
  Vec3 place{target->BodyRect.x / 2, target->BodyRect.y / 2, 0};
  for (const ProductStack& each : reward_list) {
    EffectBase* drop = EffectManager::CreateEffect(PrefabEffectDropIcon, &target->Object(), place, true);
    place.y += Gap;
    if (!drop || !each.MyData()) continue;
    drop->Create(each.MyData()->Icon);
    ListenOnce(drop->OnEffectInstBeforeDestroy, [this, icon = each.MyData()->Icon](EffectBase& dropped) {
      FlyToBag(icon, dropped.Object().WorldPosition());
    });
  }
}

void HomeScreen::FlyToBag(const std::string& icon, Vec3 from) {
  SceneObject* bag = SceneObject::Find("PrefabUIBtnBag(Clone)");
  if (!bag && m_tribe_info && m_tribe_info->UIBtnHomeCorner) bag = &m_tribe_info->UIBtnHomeCorner->Object();
  Sprite* item = PrefabFlyingProductItem.Create(bag);
  if (!item) return;
  item->SetSprite(icon);
  item->Object().SetWorldPosition(from);
  item->Listen(TweenPosition::Begin(item->Object(), 1, Vec3()).OnEnd, [item] { item->Object().Destroy(); });
}
