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

// The home with all its screens: the heads-up display, the sea map, a visitor's buttons, the gold arrows over the
// buildings, and the pop-ups that tell of what the tribe has gained.
class HomeScreen : public HomeManager {
 public:
  static inline Ref<HomeScreen> Instance;

  struct MapPlace {
    MapType Type;
    int TargetID = 0;
    bool operator==(const MapPlace&) const = default;
  };
  // Where the sea map opens after that battle; none for one that was started at home.
  static std::optional<MapPlace> PlaceAfterBattle(const BattleInfo& ticket, const TribeInst& tribe);

  Ref<UITaskBoard> UITaskBoardRoot;  // the sea map
  UITribeInfo* UITribeInfoRoot();    // made when it is first asked for

  void ShowMap(MapType maptype, int target_id) override;
  void ShowFloatUpResources(int product_id, Vec3 from) override;
  void OnBackKey() override;
  Vec3 PlaceOfWarnings() const override;  // clear of the marquee, the hub and the news of a grade
  UIFogBoard* LayFogBoard() override;     // on the sea map its own fog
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

  void TakeCurtainFromMap();
  void ListenForUpgradeMarks();
  void ListenForNews();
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
  bool m_is_waiting_check_valiable = false;  // whether the island's tribe can be attacked
  bool m_battle_use_diamond = false;

  OPTIONAL_FIELDS(HomeScreen, UITaskBoardRoot, PrefabUITribeInfoHome, PrefabUITaskBoard, PrefabDevelopManager,
                  PrefabMissionManager, PrefabEffectDropIcon, PrefabFlyingProductItem, UIBtnStartBattle, UIBtnBackHome,
                  UIBtnAddOrDeFriending, UIPriceBattle)
  OPERATIONS(HomeScreen, OnClickStartBattle)
};
