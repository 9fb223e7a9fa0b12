#include "tests/whole/TestActions.h"

#include "app/openers/BuildingOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "scene/avatars/Avatar.h"
#include "tests/whole/Openers.h"
#include "ui/battle/BattleScreen.h"
#include "ui/seamap/map/BossButtons.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIIslandTribeInfo.h"
#include "ui/store/Offers.h"
#include "world/HomeManager.h"

namespace {

using Id = NetProtocol;

void OpenFormation() { UIManager::ShowUIBattleGroup(); }
template <int task>
void ShowActivity() {
  HomeManager::Instance->ShowMap(MapType::Task, task);
  UITaskBoard::ShowActivityInfo(*SeaMap::MyTask(task));
}
void OpenOwnIsland() {
  HomeManager::Instance->ShowMap(MapType::Task, 1203);
  UIManager::Replace<UIIslandTribeInfo>(*SeaMap::MyTribe().IslandInstList().at(1));
}
void OpenPowerOfBoss() {
  HomeManager::Instance->ShowMap(MapType::Task, 1203);
  UIManager::Replace<UITaskWarriorPowerRecInfo>(*SeaMap::MyTribe().RecruitedAvatars(AvatarType::Boss).back());
}
// Joins all boss hunts, deals as much damage as is needed to win them, and opens the panel with the rewards.
void WinHuntAndOpenIt() {
  for (const ActivityInst* hunt : ActivityInfo::GetActivitiesByType(ActivityType::BossTask)) {
    ActivityMessages::SubmitCreateNewPlayer(hunt->ID);
    ActivityMessages::SubmitDoPlayerAction(hunt->ID, PlayerAction::AttackBoss, hunt->TotalScore);
  }
  ShowActivity<1402>();
}
// For one day, the player gets most rewards for videos without having to watch them.
void SkipVideos() { AccountInfo::ADVipDate = CommonManager::CurDateTime().AddDays(1); }
void OpenOffers() {
  SkipVideos();
  UIManager::Replace<UIADStore>();
}
void OpenPowerDialog() {
  SkipVideos();
  UIManager::ShowUIBuyPowerDialog();
}
void TakeBossIntoBattle() {
  BattleScreen::Get()->TakeAlong(*AccountInfo::MyTribe()->RecruitedAvatars(AvatarType::Boss).front());
}
void Nothing() {}

}  // namespace

// Actions in the player's own village, which stands on a strip of land. Each row tells which taps send which request.
//
// The column Open is usually a function of Strip. It prepares the taps, for example by opening a building's panel. The
// step "open" calls this function again. TestAction describes the other kinds of steps.
std::vector<TestAction> ActionsOnTheStrip() {
  return {
      // Each row has the columns Request, Open, Steps and Tribe. The last row also has a Mission.
      // The step "game give 63 200" gives the tribe 200 of product 63.
      // Products: 1 diamonds, 63 bombs for eggs, 3001 flatbread, 3003 rice balls, 3004 pies, 3201 fish.
      // Buildings: 501 lumberyard, 505 bakery.
      {Id::EVENT_MGS_DO_BREAK_EGG, Strip::Eggs, {"UIBtnSmall"}},
      {Id::EVENT_MGS_DO_BREAK_EGG2, Strip::Eggs, {"game give 63 200", "UIBtnBigBombEx100"}},
      {Id::EVENT_MGS_DO_BREAK_EGG3, Strip::Eggs, {"game give 63 200", "UIBtnBigBombEx1000"}},
      {Id::EVENT_MGS_GATHER_ISLAND_TRIBUTE, Nothing, {"TributeBoat"}},
      {Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, Strip::Harvest, {"Bubble"}, "young"},
      {Id::EVENT_MGS_CHANGE_BUILDINGINST_BINDFIGHTERID, Strip::Bosses, {"Boss_100902"}},
      {Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT,
       Strip::Factory,
       {"FactoryItem_3001/UIBtnMsgClick", "UIBtnProduceCurrent"}},
      {Id::EVENT_MGS_REMOVE_REDUCEITEMPRODUCEQUEUE,
       Strip::Factory,
       {"FactoryItem_3004/UIBtnMsgClick", "UIBtnProduceCurrent", "FactoryItem_3001/UIBtnMsgClick",
        "UIBtnProduceCurrent", "WaitingRoot/UIBtnMinus"}},
      {Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE,
       Strip::Factory,
       {"FactoryItem_3004/UIBtnMsgClick", "UIBtnProduceCurrent", "UIFactory/UIBtnFinish"}},
      {Id::EVENT_MGS_FACKTROR, Strip::Factory, {"game give 3201 10", "FactoryItem_3003/UIBtnProduceNow"}},
      {Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, Strip::Upgrade<501>, {"UIBtnUpgrade"}},
      {Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND, Strip::Upgrade<505>, {"UIBtnUpgradeByDiamonds"}},
      {Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, Strip::Site, {"Goods501/UIBtnBuy", "UIBtnMoveOK"}},
      // Here, the step "open" calls Strip::Site again, which then gives a button the name "FinishNow".
      {Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY,
       Strip::Site,
       {"Goods501/UIBtnBuy", "UIBtnMoveOK", "open", "FinishNow"}},
      {Id::EVENT_MGS_EXCHANGE_BUILDINGPOSITION, Strip::Arrows, {"UIBtnMoveRight"}},
      {Id::EVENT_MGS_RESET_PKRANK_CD, Strip::RestingArena, {"UIBtnResetCD"}},
      {.Request = Id::EVENT_MGS_CHANGE_MISSIONINSTSTEP,
       .Open = Nothing,
       .Steps = {"game give 1 1000", "Ace9001/UIBtnBG", "UIBtnSkip"},
       .Tribe = "young",
       .Mission = R"(ID="9001" Type="103" Name="收获" TargetID="3102" TotalCount="30" PrefabName="MissionSevenDays")"},
  };
}

// Actions on panels. Each row tells which taps send which request.
std::vector<TestAction> ActionsOnPanels() {
  // Each row: Request, Open, Steps, Tribe
  return {
      // The boards at home
      {Id::EVENT_MGS_DO_CHECK_IN, [] { UIManager::ShowUICheckInBoard(); }, {"Today/UIBtnIcon"}},
      {Id::EVENT_MGS_GET_MISSIONINSTREWARD, [] { UIManager::ShowEventBoard(); }, {"Mission6101/UIBtnConfirm"}},
      {Id::EVENT_MGS_FINISH_ORDERINST_ORDER, [] { UIManager::ShowOrder(); }, {"Order_0", "OrderInfoRoot/UIBtnFinish"}},
      {Id::EVENT_MGS_CHANGE_ORDERINST_BY_INSTID,
       [] { UIManager::ShowOrder(); },
       {"Order_1", "UIBtnReject", "ConfirmRejectOrder/UIBtnConfirm"}},
      {Id::EVENT_MGS_REMOVE_ORDERINST_BY_INSTID,
       [] { UIManager::ShowOrder(); },
       {"Order_1", "UIBtnReject", "ConfirmRejectOrder/UIBtnConfirm", "Order_1/UIBtnRemove"}},
      {Id::EVENT_MGS_GET_BOXINST_REWARDS, ToMarket, {"Box_0", "UIBtnYes"}},
      {Id::EVENT_MGS_REFRESH_MARKET, ToMarket, {"UIBtnRefresh"}},
      {Id::EVENT_MGS_CHANGE_TRIBEINSTNAME,
       [] { UIManager::ShowUIMyHero(); },
       {"UIBtnChangeName", "type InputBox 海风", "UIBtnYes"}},
      {Id::EVENT_MGS_TRIBE_USE_GIFTCARD2,
       Nothing,
       {"BtnMore", "BtnGiftCard", "type InputBox GIFT0001", "InputDlg/UIBtnYes"}},
      {Id::EVENT_MGS_GET_RETURN_REWARDS, Nothing, {"BtnReturnDiamonds"}},
      {Id::EVENT_MGS_GET_MONTHLY_DIAMONDS, Nothing, {"UIBtnPlusDiamond", "UIBtnGetReward"}},
      {Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE,
       [] { UIManager::ShowStore(ShopType::Treasure, ProductType::Money); },
       {"Goods201/UIBtnBuy"}},
      {Id::EVENT_MGS_CREATE_BUILDINGINST, [] { UIManager::ShowStoreBuilding(); }, {"Goods501/UIBtnBuy"}},
      {Id::EVENT_MGS_GET_VIP_DAILY_REWARDS,
       [] { UIManager::ShowUIMissionBoard(MissionType::Daily); },
       {"Mission6102/UIBtnConfirm"}},
      {Id::EVENT_MGS_GET_AD_Reward, OpenOffers, {"BtnDiamonds"}},
      {Id::EVENT_MGS_BUY_POWER_BY_AD, OpenPowerDialog, {"UIBtnBuyPowerAD"}},

      // The chief
      {Id::EVENT_MGS_BUY_HORSE_BY_TRIBEINSTID_HORSEID,
       ToChief,
       {"game give 8 150", "PrefabUIBtnHorse/UIBtnBG", "Horse_7003/UIBtnIcon", "UIBtnBuy"}},
      {Id::EVENT_MGS_CHANGE_HORSE_BY_AVATARINSTID_HORSEID,
       ToChief,
       {"game give 8 150", "PrefabUIBtnHorse/UIBtnBG", "Horse_7003/UIBtnIcon", "UIBtnBuy", "UIBtnChange"}},
      {Id::EVENT_MGS_START_EQUIPUPGRADE, ToChief, {"PrefabUIBtnEquipUpgrade/UIBtnBG", "CurEquipInfo/UIBtnUpgrade"}},
      {Id::EVENT_MGS_START_EQUIPEVOLUTION,
       ToChief,
       {"game give 3604 3", "PrefabUIBtnEquipEvolution/UIBtnBG", "Equip_Hair/UIBtnBG", "UIBtnEvolution"}},
      {Id::EVENT_MGS_UP_AVATARINST_UPGRADESKILL, ToChief, {"PrefabUIBtnSkillUpgrade/UIBtnBG", "CurInfo/UIBtnUpgrade"}},
      {Id::EVENT_MGS_CHANGE_AVATARINSTSKILL, ToChief, {"PrefabUIBtnSkillUpgrade/UIBtnBG", "SkillItemList1/UIBtnIcon"}},

      // Warriors
      {Id::EVENT_MGS_AVATARINST_USE_EXPWATER, ToWarrior<Strip::Spearman>, {"UIBtnAddExp", "UIBtnConfirm"}},
      {Id::EVENT_MGS_START_AVATARUPGRADINGBYTIME, ToWarrior<Strip::Spearman>, {"UIBtnAvatarUpgrade"}},
      {Id::EVENT_MGS_PLUS_STAR, ToWarrior<Strip::Spearman>, {"UIBtnUpStar"}},
      {Id::EVENT_MGS_USE_WARRIOR_ITEM, ToWarrior<Strip::Spearman>, {"UIBtnQuickEquip"}},
      {Id::EVENT_MGS_AVATAR_START_EVOLUTION, ToWarrior<Strip::Spearman>, {"UIBtnQuickEquip", "UIBtnEvolution"}},
      {Id::EVENT_MGS_START_EQUIPUPGRADE2, ToWarrior<Strip::Panther>, {"EvoItemList5", "UIBtnUse"}},
      {Id::EVENT_MGS_RECRUIT_AVATARINST,
       ToWarrior<Strip::Spearman>,
       {"game give 5008 61", "UIWarriorUpgrade/Card_100401", "UIBtnRecruit"}},
      {Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, [] { UIManager::ShowUIAvatarRecycle(); }, {"Card_100500", "UIBtnFeed"}},

      // Formation, power and battles
      {Id::EVENT_MGS_AVATARINST_CHANGE_POS, OpenFormation, {"Card100400", "UIBtnAdd", "Seat1/MyAvatarItem"}},
      {Id::EVENT_MGS_CHANGE_AVATAR_GROUP, OpenFormation, {"BtnGroupList2"}},
      {Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS, [] { UIManager::ShowUIBuyPowerDialog(); }, {"UIBuyPowerDialog/UIBtnBuy"}},
      {Id::EVENT_MGS_CREATE_COMBATINST, ToLevel<110101>, {"Task110101/UIBtnClick", "UIBtnBattle"}},

      // The sea map
      {Id::EVENT_MGS_RESET_TASK_LEVEL,
       ToLevel<110111>,
       {"Task110111/UIBtnClick", "UIBtnSkipLevel3", "BtnDone", "UIAvatarActivityBossTask/BtnLater", "UIBtnResetLevel"}},
      {Id::EVENT_MGS_SKIP_TASK_LEVEL, ToLevel<110101>, {"Task110101/UIBtnClick", "UIBtnSkipLevel"}},
      {Id::EVENT_MGS_FINISH_TASKINST, ToLevel<110101>, {"UIBtnFullStar"}},
      {Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, ToLevel<1203>, {"UIBtnConfirm"}},
      {Id::EVENT_MGS_START_PORT_EVENT, ToPort<1201>, {"UIBtnStart"}, "sailor"},
      {Id::EVENT_MGS_GO_PORT_EVENT,
       ToPort<1201>,
       {"UIBtnStart", "BoxItemList0/UIBtnIcon", "MyEventInfo/UIBtnGo"},
       "sailor"},
      {Id::EVENT_MGS_BOXINST_HELP_ME, ToPort<1201>, {"UIBtnStart", "BoxItemList0/UIBtnIcon", "UIBtnHelpMe"}, "sailor"},
      {Id::EVENT_MGS_TASKINST_HELP_ME,
       ToPort<1211>,
       {"UIBtnStart", "Task121101/UIBtnClick", "UITaskTribeInfo/UIBtnHelp", "BtnToWorld"},
       "sailor"},
      {Id::EVENT_MGS_ACHIEVE_PORT_EVENT, ToPort<1202>, {"DiscoverShip/UIBtnGo", "open", "UIBtnAchieve"}, "sailor"},
      {Id::EVENT_MGS_FINISH_PORT_EVENT,
       ToPort<1202>,
       {"DiscoverShip/UIBtnGo", "open", "UIBtnAchieve", "UIBtnFinish"},
       "sailor"},
      {Id::EVENT_MGS_CREATE_NEW_PLAYER, ShowActivity<1401>, {"UIBtnStart"}, "sailor"},
      {Id::EVENT_MGS_FINISH_ACTIVITY, WinHuntAndOpenIt, {"open", "UIBtnGetReward"}, "sailor"},
      {Id::EVENT_MGS_GATHER_THRONE_REWARDS,
       ToPort<1211>,
       {"UIBtnStart", "win 121101", "win 121102", "win 121103", "game clock 7200", "open", "UIBtnFinish"},
       "sailor"},
      {Id::EVENT_MGS_SEARCH_ISLANDINST_PKTRIBE, OpenOwnIsland, {"UIBtnDiamondReset"}},
      {Id::EVENT_MGS_ADD_AVATARINST_POWER, OpenPowerOfBoss, {"UIBtnOne"}},

      // Goods
      {Id::EVENT_MGS_SELL_PRODUCT,
       [] { UIManager::ShowWarehouseProdInfo(DataBank().GetProductData(Strip::Flatbread)); },
       {"UIBtnPlus", "UIBtnSell"}},
      {Id::EVENT_MGS_MAKE_NEW_ITEM,
       [] { UIManager::ShowResourceBagProdInfo(DataBank().GetProductData(Strip::Bracer)); },
       {"UIBtnShowMake", "UIBtnMake"}},

      // Other players
      {Id::EVENT_MGS_SEND_FRIEND_GIFT, Nothing, {"BtnFriend", "Tribe0/UIButtonSendGift"}},
      {Id::EVENT_MGS_GET_FANS_GIFT, Nothing, {"BtnFriend", "TabFans", "Tribe1/UIButtonGetGift"}},
      {Id::EVENT_MGS_ADD_FRIEND, Nothing, {"BtnFriend", "TabFans", "Tribe0/UIButtonAddAttention"}},
      {Id::EVENT_MGS_REMOVE_FRIEND, Nothing, {"BtnFriend", "Tribe0/UIButtonCancelAttention"}},
      {Id::EVENT_MGS_GET_TRIBEINST_POPGRADEREWARDS, Nothing, {"BtnMore", "BtnFriendship", "UIBtnGetReward"}},
      {Id::EVENT_MGS_GET_RANK_REWARD, Nothing, {"BtnRankings", "MyPKRewardRoot/RewardItemList1"}},
      {Id::EVENT_MGS_READ_MAIL, Nothing, {"BtnMail", "MailRow", "UIBtnReward"}},
      {Id::EVENT_MGS_SEND_MESSAGE, Nothing, {"BtnMail", "TabChat", "type PlayerInput 海风", "BtnSend"}},
      {Id::EVENT_MGS_TRY_FINISH_SHARE_INST, Nothing, {"UIButtonFriend", "UIBtnHelp"}},
      {Id::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS, Nothing, {"BtnCombat", "Combat/RewardRoot"}},
  };
}

// Actions in battles, and before the player first comes home. Each row tells which taps send which request.
std::vector<TestAction> ActionsElsewhere() {
  using At = Whereabouts;
  return {
      // Each row has the columns Request, Open, Steps, Tribe and Place.
      // The tribe "prepare" has won the first battle, but has no chief yet.
      {Id::EVENT_MGS_CREATE_ROLEINST, Nothing, {"type InputBox 海风", "UIBtnContinue"}, "prepare", At::ChiefsCreation},
      {Id::EVENT_MGS_USE_AVATARINST_POWER_BY_BATTLE,
       TakeBossIntoBattle,
       {"await BossCard", "BossCard/UIBtnClick"},
       "grown",
       At::Battle},
      {Id::EVENT_MGS_FINISH_COMBATINST, Nothing, {"UIBtnPause", "UIBtnQuitBattle"}, "grown", At::Battle},
      // When the player's hero dies in a battle with a world boss, a panel offers to skip the wait for his return.
      {Id::EVENT_MGS_DO_PLAYER_ACTION,
       [] { BattleManager::Instance->HeroAvatarList.at(AttackingTeam)->ToDie(nullptr); },
       {"await UIWorldBossSpawn", "UIWorldBossSpawn/BtnSkip"},
       "grown",
       At::BossBattle},
  };
}
