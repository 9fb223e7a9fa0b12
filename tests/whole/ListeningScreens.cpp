/*
 * Fills the table of screens that ListeningScreens returns. A row stores a bare function pointer,
 * so each opener here takes no arguments and looks up what it shows in the global managers at the
 * moment it runs. The player must therefore already be in the row's place, with a tribe that owns
 * the buildings, warriors and tasks that the opener looks up. The steps of a row run afterwards,
 * on the panels that its opener has left open.
 */
#include "tests/whole/ListeningScreens.h"

#include "app/login/UIGameServerList.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/social/MailInst.h"
#include "model/tasks/CombatInst.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/seamap/ports/UIPortInfo.h"
#include "ui/seamap/routes/UIIslandTribeInfo.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"

namespace {

constexpr int Bakery = 505, Flatbread = 3001, Spearman = 100500;
// Shallows is the same level as FirstLevel in Everywhere, which GoToBattle starts. WorldBoss and
// GroupBoss are template arguments below, and so they have to be compile-time constants.
constexpr int FirstChapter = 1101, Shallows = 110101, WorldBoss = 1401, GroupBoss = 1402;

// The tribe must have at least one building of this kind: the first one is taken, and there is no
// fallback.
Building& Standing(int proto_id) { return *WorldManager::Instance->FindBuildingsByID(proto_id).at(0); }

void OpenGoods() {
  UIManager::ShowFactory(Standing(Bakery));
  UIManager::ShowWarehouse(&Standing(CommonManager::StoreProtoID));
  UIManager::ShowOrder();
  UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID);
}

void OpenProduct() { UIManager::ShowWarehouseProdInfo(DataBank().GetProductData(Flatbread)); }

void OpenRewards() {
  UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond);
  UIManager::ShowUICheckInBoard();
  UIManager::ShowUIBuyPowerDialog();
  UIManager::ShowUIMissionBoard(MissionType::Daily);
}

void OpenWarrior() {
  // All panels but the first show this one warrior, so the tribe of the row must have a Spearman.
  AvatarInst& warrior = *SeaMap::MyTribe().FindAvatarInstByProtoID(Spearman);
  UIManager::ShowUIAvatarRecycle();
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, warrior);
  UIManager::ShowUIWarriorEquipInfo(warrior, 0);
  UIManager::ShowUIWarriorItemInfo(warrior, 0);
}

void OpenArena() {
  UIManager::ShowUIChallengeBoard(nullptr);
  UIManager::ShowCombatList();
  UIManager::ShowUIRankBoard(false);
  UIManager::ShowUIBattleGroup();
  UIManager::ShowBossList(&Standing(CommonManager::BossIdolProtoID));
}

// The row silences the server before it taps UIBtnBig, so that the board is left waiting for its
// reply.
void OpenEggs() { UIManager::ShowUIBombBoard(&Standing(CommonManager::GodHallProtoID)); }

// Prepares a mail that reports a battle whose record the client does not have: the replay button then has to request
// the record. Removes all other mails.
void RemoveBattleOfMail() {
  for (MailInst* mail : SeaMap::MyTribe().MailInstList()) {
    if (mail->ObjType() == MailObjType::Combat) {
      // The mail stays and only its record goes. The record must still exist at this point,
      // because the result of GetInst is dereferenced.
      CombatInfo::RemoveInst(*CombatInfo::GetInst(mail->ObjID), false);
    } else {
      // With the other mails gone, the step "MailRow" can only tap a mail about a battle.
      MailInfo::RemoveInst(*mail, false);
    }
  }
}

void OpenChapter() {
  // This board takes the tribe's own task, while the panel below takes the data behind a task.
  UIManager::Replace<UIChildTaskBoard>(*SeaMap::MyTask(FirstChapter), 0);
  UIManager::Replace<UITaskTribeInfo>(*SeaMap::MyTask(Shallows)->MyData(), 0);
}

void OpenIslandAndPort() {
  // Takes the second island of the list, so the tribe needs two or more.
  UIManager::Replace<UIIslandTribeInfo>(*SeaMap::MyTribe().IslandInstList().at(1));
  // The port comes from the game's data and not from the tribe, so it doesn't depend on the
  // tribe's progress.
  UIManager::Replace<UIPortInfo>(*DataBank().GetTasksByType(TaskType::Port, false).back());
}

// Opens the panel of a port or an island that has events of this type.
template <TaskEventType::Values event>
void OpenEvent() {
  // The type alone is not enough: a task of the right type with 0 finished stars is passed over,
  // and one with 1 star is taken.
  const auto has_it = [](const TaskInst& task) {
    return task.MyData()->MyEventType() == event && task.FinishStars > 0;
  };
  // A match must exist, since the result is dereferenced. Which tribe has one depends on the
  // event: the rows for Transport and Explorer ask for a "sailor", the one for Carrier uses the
  // default tribe.
  UITaskBoard::ShowPortEvent(*SeaMap::MyTribe().FindChild<TaskInst>(has_it));
}

// The id is a template argument because a lambda that captured it could not become the plain
// function pointer of a row. OpenActivity<WorldBoss> and OpenActivity<GroupBoss> are two separate
// functions without arguments.
template <int task_id>
void OpenActivity() {
  UITaskBoard::ShowActivityInfo(*SeaMap::MyTask(task_id));
}

// Needs a battle with at least one hero in the list. The BossBattle row then waits for
// UIWorldBossSpawn before its screen counts as reached.
void KillTheChief() { BattleManager::Instance->HeroAvatarList.at(0)->ToDie(nullptr); }

}  // namespace

// Screens with panels that react to replies of the server. Each panel of the game that does so should be open on at
// least one of these screens.
std::vector<ListeningScreen> ListeningScreens() {
  using At = Whereabouts;
  // Fills the place of Open in rows that open nothing but give steps or a tribe, because the
  // fields are set by position. Rows that end after the place leave it out and get the default.
  const auto nothing = [] {};
  // Each row: Name, Place, Open, Steps, Tribe
  return {
      {"Login", At::Login, [] { UIManager::Replace<UIGameServerList>(); }},
      {"FirstBattle", At::FirstBattle},
      {"ChiefsCreation", At::ChiefsCreation},
      {"Young", At::Home, nothing, {"game mission 1000"}, "young"},
      {"Loading", At::Loading},
      {"Visit", At::Visit},
      {"Goods", At::Home, OpenGoods, {"game mission 8003", "game mission 8035"}},
      {"Product", At::Home, OpenProduct},
      {"Rewards", At::Home, OpenRewards},
      {"Offers", At::Home, nothing, {"BtnMore"}},
      {"Eggs", At::Home, OpenEggs, {"game silent", "UIBtnBig"}},
      {"Warrior", At::Home, OpenWarrior},
      {"Profile", At::Home, [] { UIManager::ShowUIMyHero(); }},
      {"Chief", At::Home, [] { UIManager::ShowUIHero(); }, {"PrefabUIBtnEquipUpgrade/UIBtnBG"}},
      {"Arena", At::Home, OpenArena},
      {"Friends", At::Home, nothing, {"BtnFriend"}},
      {"Search",
       At::Home,
       nothing,
       {"BtnFriend", "SearchTab", "type InputName", "BtnSearch", "game silent", "FoundRow/BtnVisit"}},
      {"Suggestions", At::Home, nothing, {"BtnFriend", "TabSuggested"}},
      {"Mail", At::Home, RemoveBattleOfMail, {"BtnMail", "MailRow", "game silent", "UIBtnReplay"}},
      {"Chat", At::Home, nothing, {"BtnMail", "TabChat", "type PlayerInput", "game silent", "BtnSend"}},
      {"Shares", At::Home, [] { UITribeInfo::Instance->UIButtonFriend->Click(); }},
      {"Chapter", At::Map, OpenChapter},
      {"IslandAndPort", At::Map, OpenIslandAndPort},
      {"Carrier", At::Map, OpenEvent<TaskEventType::Carrier>},
      {"Transport",
       At::Map,
       OpenEvent<TaskEventType::Transport>,
       {"GoldLoad/UIBtnGo", "await TransportBoat"},
       "sailor"},
      {"Explorer", At::Map, OpenEvent<TaskEventType::Explorer>, {}, "sailor"},
      {"WorldBoss", At::Map, OpenActivity<WorldBoss>, {}, "sailor"},
      {"GroupBoss", At::Map, OpenActivity<GroupBoss>, {"BtnFriends"}, "sailor"},
      {"Hunts", At::Map, nothing, {"BtnHunts", "BtnJoined"}, "sailor"},
      {"Battle", At::Battle},
      {"BossBattle", At::BossBattle, KillTheChief, {"await UIWorldBossSpawn"}},
      {"Replay", At::Replay},
  };
}
