#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/ProductStack.h"

class AvatarInst;
class Building;
class BuildingProductItem;
class GameBehaviour;
class InputDlg;
class MissionBase;
class MissionInst;
class ShareInst;
class StorageInst;
class TribeInst;
class UIAvatarItem;
class UIAvatarRecruit;
class UIAvatarUpgrade;
class UIBattleGroup;
class UIChatBoard;
class UICombatList;
class UIDiamondInstead;
class UIDoShareConfirm;
class UIMainStore;
class UIMissionBoard;
class UIPKBattleInfo;
class UIPKTargetInfo;
class UIProductInfo;
class UIRankBoard;
class UISNSBoard;
class UIShareList;
class UIShareTribeInfo;
class UITribeCheckIn;
class UITribePowerInfo;
class UITribeTips;
class UIWarriorEquipInfo;
class UIWarriorFeedInfo;
class UIWarriorLevelUpConfirm;
class UIWarriorUpMain;
class UIWarriorUpgrade;
class UIWorkersBusy;
struct AvatarData;
struct AvatarType;
struct GoodsData;
struct MissionType;
struct ProductData;
struct ProductType;
struct ShareType;
struct ShopType;
struct SNSType;
struct StoreTypeEnum;

// Opens panels, and knows those that are open. A panel that only its neighbours open needs no line here:
//
//   UIManager::Show<UIOption>();                      the open one, or else a new one
//   UIManager::Replace<UIBuildingInfo>(building);     a new one in place of the open one
//   UIManager::Add<UITribeTips>(tribe);               one more
//
// A new panel is told by its Create what it is about. It looks as the template "UI/<name of its class>" says, or by
// default. All three give null when there is no scene to put a panel on.
class UIManager {
 public:
  // As the first argument, for a panel with several templates, or one that belongs below something else than the UI
  // layer: Show<UIBuildingInfo>({.Template = "UIBuildingUpgrade"}, building).
  struct Opening {
    std::string_view Template = {};
    SceneObject* Parent = nullptr;
  };

  // Kinds that take each other's place say so in their classes: using Place = UIBuildingInfo;
  template <class Kind, class... Arguments>
  static Kind* Show(Opening opening, Arguments&&... arguments) {
    Kind* open = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get());  // also one that closes in this frame
    return open ? open : Replace<Kind>(opening, std::forward<Arguments>(arguments)...);
  }
  template <class Kind, class... Arguments>
  static Kind* Replace(Opening opening, Arguments&&... arguments) {
    Ref<Component>& open = Open<typename PlaceOf<Kind>::Type>;
    if (open) open->Object().Destroy();
    Kind* panel = Add<Kind>(opening, std::forward<Arguments>(arguments)...);
    open = panel;
    return panel;
  }
  template <class Kind, class... Arguments>
  static Kind* Add(Opening opening, Arguments&&... arguments) {
    SceneObject* created = Create(ClassInfo::Of<Kind>(), opening);
    Kind* panel = created ? created->Get<Kind>() : nullptr;
    if constexpr (sizeof...(Arguments) > 0) {
      if (panel) panel->Create(std::forward<Arguments>(arguments)...);
    }
    return panel;
  }
  template <class Kind, class... Arguments>
  static Kind* Show(Arguments&&... arguments) {
    return Show<Kind>(Opening(), std::forward<Arguments>(arguments)...);
  }
  template <class Kind, class... Arguments>
  static Kind* Replace(Arguments&&... arguments) {
    return Replace<Kind>(Opening(), std::forward<Arguments>(arguments)...);
  }
  template <class Kind, class... Arguments>
  static Kind* Add(Arguments&&... arguments) {
    return Add<Kind>(Opening(), std::forward<Arguments>(arguments)...);
  }

  // The panel of the kind, or of one derived from it, wherever it was opened. Null without one.
  template <class Kind>
  static Kind* Find() {
    if (Kind* found = dynamic_cast<Kind*>(Open<typename PlaceOf<Kind>::Type>.Get())) return found;
    for (const Ref<UIGameBehavier>& each : UIObjList()) {
      if (Kind* found = dynamic_cast<Kind*>(each.Get())) return found;
    }
    return nullptr;
  }
  template <class Kind>
  static void Close() {
    if (Kind* open = Find<Kind>()) open->Object().Destroy();
  }

  // The framed panels, the oldest first. Hidden ones, too.
  static const std::vector<Ref<UIGameBehavier>>& UIObjList() { return m_ui_obj_list; }
  static void AddUI(UIGameBehavier& panel);
  static void ClearUIs();            // closes those that are not hidden
  static inline Event<> OnClearUIs;  // for what is no framed panel and goes with them

  // A tap on the world closes the panels that are not about what was tapped.
  static void WorldClicked(SceneObject* clicked);

  static void Initialize() { OnUIManagerInitialized(); }
  static inline Event<> OnUIManagerInitialized;

  static void ShowDiamondNotEnoughDialog();
  static UIDiamondInstead* CreateDiamondInstead(Component* owner,
                                                const ProductStacks& price);  // see PayOrOfferDiamonds
  static InputDlg* ShowCreateTribeMaster();
  static InputDlg* ShowChangeTribeName(bool show_current, bool auto_random);

  // The pop-ups that tell of a new grade, a goal and a purchase take each other's place: using Place = UIPopBase;
  static void ClosePopTipsObj();

  // --- Openers. Each is defined beside its panel, so that folders which do not know the panel can open it. ---

  // Home
  static UIGameBehavier* ShowBuildingPopMenu(Building& building);
  static void CloseBuildingPopMenu();
  static UIGameBehavier* ShowBuildingMove(Building& building);
  static void CloseBuildingMove();
  static UIGameBehavier* ShowBuildingInfo(Building& building);
  static UIGameBehavier* ShowBuildingInfoUpgrqade(Building& building);
  static UIWorkersBusy* CreateWorkersBusy(Building& busy_building);
  static void ShowBossIdolProduct(Building& building, int product_id);
  static UIGameBehavier* ShowFactory(Building& building);
  static UIGameBehavier* ShowWarehouse(Building* building);
  static UIGameBehavier* ShowBag(Building* building);
  static UIProductInfo* ShowProductPopInfo(const ProductData* product, SceneObject* parent, bool show_attribs);
  static void CloseProductPopInfo();
  static UIProductInfo* ShowResourceBagProdInfo(const ProductData* product);
  static UIProductInfo* ShowWarehouseProdInfo(const ProductData* product);
  static UIProductInfo* ShowProduceProdInfo(const ProductData* product);
  static UIProductInfo* ShowUIProduceFromInfo(const ProductData* product);
  static void CloseProductInfo();
  static UIGameBehavier* ShowOrder();
  static UIGameBehavier* ShowUIMarketBoard(StoreTypeEnum type, int target_id);
  static UIGameBehavier* ShowUIBombBoard(GameBehaviour* mine);
  static UIGameBehavier* ShowBossList(GameBehaviour* owner);
  static UITribeCheckIn* ShowUICheckInBoard();
  static void CloseUICheckInBoard();
  static UIGameBehavier* ShowUIGetRewardEgg(const ProductStacks& products, int hammer_id, bool group);
  static void CloseUIGetReward();
  static void ShowPopGetReward(const ProductStacks& products);
  static void ShowPopMainMissionAchieved(MissionInst& mission);
  static void ShowPopTribeUpgrade(int old_grade);
  static UITribeTips* ShowPopTribeTips(TribeInst& tribe, SceneObject* parent);
  static void ShowPopMoneyTips(SceneObject* parent, TribeInst& tribe, ProductType type);
  static void ClearPopMoneyTips();
  static UITribePowerInfo* ShowAvatarPowerInfo(AvatarInst& avatar);
  static UIGameBehavier* ShowMakeupOperation(Building& building, const Template<SceneObject>& panel);
  static BuildingProductItem* ShowGatherProductItem(GameBehaviour& target, int product_id);

  // Warriors and heroes
  static void TryShowPopBattlePoint();  // when the tribe's total has changed
  static void ShowCommonPopInfo(const std::string& name, const std::string& info, SceneObject& parent);
  static void CloseCommonPopInfo();
  static UIAvatarItem* ShowCommonDragInfo(UIAvatarItem& item_press, AvatarInst& inst, SceneObject* parent,
                                          Vec2 screen_pos_press, Vec2 screen_pos_target);
  static void CloseCommonDragInfo();
  static UIWarriorUpMain* ShowWarriorUpMain(Building* building);
  static UIWarriorUpMain* ShowBossIdolMain(Building* building);
  static void CloseWarriorMain();
  static UIWarriorUpgrade* ShowWarriorUpgrade(Building* building, AvatarType type);
  static UIWarriorUpgrade* ShowWarriorUpgrade(Building* building, UIGameBehavier* owner_ui, AvatarInst& avatar);
  static UIWarriorUpgrade* ShowWarriorUpgrade(Building* building, UIGameBehavier* owner_ui, const AvatarData& kind);
  static int AvatarInWarriorUpgrade();  // the id of the record that that panel shows; 0 while it is closed
  static UIGameBehavier* ShowUIWarriorItemInfo(AvatarInst& avatar, int slot);
  static UIWarriorEquipInfo* ShowUIWarriorEquipInfo(AvatarInst& avatar, int slot);
  static UIWarriorFeedInfo* ShowUIWarriorFeedInfo(AvatarInst& avatar);
  static UIWarriorLevelUpConfirm* ShowUIWarriorLevelUpConfirm(AvatarInst& avatar);
  static UIGameBehavier* ShowUIAvatarRecycle();
  static UIAvatarRecruit* ShowUIAvatarRecruit(AvatarInst& avatar, bool show_mask, bool change_to_spirit);
  static UIAvatarRecruit* ShowUIAvatarRecruit(int proto_id, bool show_mask);
  static UIAvatarUpgrade* ShowUIAvatarUpdate(AvatarInst& avatar);
  static UIAvatarUpgrade* ShowWarriorUpStarResult(AvatarInst& avatar);
  static void ShowPopBattlePoint(int target_point, int last_point);
  static UIGameBehavier* ShowUIHero();
  static UIGameBehavier* ShowUIHeroHorseBoard();
  static UIGameBehavier* ShowUIMyHero();
  static void ToggleUIMyHero();  // the Back key at home

  // Formation and arena
  static UIBattleGroup* ShowUIBattleGroup();
  static UIBattleGroup* ShowUIBattleGroupHero();
  static UIGameBehavier* ShowUIChallengeBoard(Building* owner);
  static UIPKTargetInfo* ShowUIPKTargetInfo(UIGameBehavier* owner_ui, TribeInst& tribe);
  static UIPKBattleInfo* ShowUIPKBattleInfo(UIGameBehavier* owner_ui, int tribe_inst_id);
  static UICombatList* ShowCombatList();
  static void CloseMessageList();

  // Store
  static UIMainStore* ShowStore(ShopType type, int argument);
  static UIGameBehavier* ShowStoreBuilding();
  static void ShowUIBuyPowerDialog();
  static void ShowPurchaseCompleted(const GoodsData& goods, const ProductStack* product);
  static void ShowVipPlus();
  static void CloseVipPlus();

  // Other tribes
  static UISNSBoard* ShowUISNSBoard(SNSType type);
  static UIChatBoard* ShowUIChatBoard(bool has_private_message);
  static UIChatBoard* ShowUIChatP2p(int tribe_id, const std::string& name);
  static void ShowUIMailBoxBoard();
  static void CloseUIMailBoxBoard();
  static void ShowFriendshipBoard();
  static UIRankBoard* ShowUIRankBoard(bool mask_on);
  static UIShareList* ShowUIShareList(ShareType type);
  static UIShareTribeInfo* ShowShareTribeInfo(ShareInst& share);
  static UIDoShareConfirm* CreateDoShareConfirm(ShareType type);
  static void ShowHelpMeBoard();

  // Missions
  static UIMissionBoard* ShowMission();
  static UIMissionBoard* ShowUIMissionBoard(MissionType type);
  static void ShowUIDailyReward();
  static void ShowUIUpgradeMissionBoard();
  static void ShowUIPayMissionBoard();
  static void CloseUIMissionBoard();
  static void ShowUIAceMissionContent(MissionBase& mission);
  static void ShowEventBoard();
  static void ShowUIMissionFirstPay();

 private:
  template <class Kind>
  struct PlaceOf {
    using Type = Kind;
  };
  template <class Kind>
  requires requires { typename Kind::Place; }
  struct PlaceOf<Kind> {
    using Type = typename Kind::Place;
  };
  template <class Place>
  static inline Ref<Component> Open;

  static SceneObject* Create(const ClassInfo& kind, const Opening& opening);

  static inline std::vector<Ref<UIGameBehavier>> m_ui_obj_list;
};
