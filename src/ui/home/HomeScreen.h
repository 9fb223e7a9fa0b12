#pragma once

#include <optional>

#include "data/ProductStack.h"
#include "platform/ui/Ui.h"
#include "world/HomeManager.h"

class AvatarInst;
class BattleInfo;
class EffectBase;
class UIBtnAddFriend;
class UIPriceItem;
class UITaskBoard;
class UITribeInfo;

// Shows the panels and buttons of the scene "home", such as the heads-up display and the sea map.
class HomeScreen : public HomeManager {
 public:
  static inline Ref<HomeScreen> Instance;

  // A place on the sea map.
  struct MapPlace {
    MapType Type;
    int TargetID = 0;  // row ID of a task, or record ID of an island; 0 for none
    bool operator==(const MapPlace&) const = default;
  };
  // The place that the sea map shows after the battle, unless the player has chosen another one. Empty if he returns to
  // the village instead.
  static std::optional<MapPlace> PlaceAfterBattle(const BattleInfo& battle, const TribeInst& tribe);

  Ref<UITaskBoard> UITaskBoardRoot;  // the sea map
  UITribeInfo* UITribeInfoRoot();    // the heads-up display; created if necessary

  void ShowMap(MapType maptype, int target_id) override;
  void ShowFloatUpResources(int product_id, Vec3 from) override;
  void OnBackKey() override;
  Vec3 PlaceOfWarnings() const override;
  UIFogBoard* PutUpCurtain() override;
  // Attacks the tribe that holds the island, if the server allows the attack. An attack costs nothing at present.
  void TryStartBattleIsland(IslandInst& island);

 private:
  void Created() override;
  void Start() override;
  void Arrange() override;

  void OnFirstTribeLoaded() override;
  void ShowTribeInfo() override;
  void OnHomeInitialized() override;
  void ShowGameState(Common::GameState state) override;
  void UpdateBtnStatus(bool is_map) override;

  void ReplaceMapFogByCurtain();
  void ListenForUpgradeArrows();
  void ListenForGains();
  void OnTribeInstPopGradeUp(TribeInst& tribe, int old_grade, int grade);
  void OnAvatarInstFinishUpgradeData(bool ret, AvatarInst* avatar, bool use_diamond);

  void OnClickStartBattle();
  void OnCheckTribePKValiabelData(int island_inst_id, int tribe_inst_id, bool valid);

  void OnTryGetWorkRewardData(const ProductStacks& reward_list);
  void FlyToBag(const std::string& icon, Vec3 from);

  Template<UITribeInfo> PrefabUITribeInfoHome;
  Template<UITaskBoard> PrefabUITaskBoard;
  Template<SceneObject> PrefabDevelopManager, PrefabMissionManager, PrefabEffectDropIcon;
  Template<Sprite> PrefabFlyingProductItem;
  Ref<SceneObject> UIBtnStartBattle, UIBtnBackHome;
  Ref<UIBtnAddFriend> UIBtnAddOrDeFriending;
  Ref<UIPriceItem> UIPriceBattle;

  Ref<UITribeInfo> m_tribe_info;
  bool m_is_target_being_checked = false;  // the server has been asked whether the island's tribe can be attacked
  bool m_battle_use_diamond = false;       // whether diamonds replace missing goods in the price

  OPTIONAL_FIELDS(HomeScreen, UITaskBoardRoot, PrefabUITribeInfoHome, PrefabUITaskBoard, PrefabDevelopManager,
                  PrefabMissionManager, PrefabEffectDropIcon, PrefabFlyingProductItem, UIBtnStartBattle, UIBtnBackHome,
                  UIBtnAddOrDeFriending, UIPriceBattle)
  OPERATIONS(HomeScreen, OnClickStartBattle)
};
