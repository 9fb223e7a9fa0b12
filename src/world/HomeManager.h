#pragma once

#include <string>
#include <vector>

#include "app/Common.h"
#include "app/scenes/SceneController.h"
#include "model/base/RecordPtr.h"
#include "platform/scene/Component.h"

class Avatar;
class Building;
class BuildingInst;
class GameBehaviour;
class IslandInst;
class MineEggBlock;
class TributeBoat;
struct ProductType;
struct TribeExpEvent;

// Runs the scene "home": the village of a tribe, and the sea map. The derived class HomeScreen adds panels and buttons.
class HomeManager : public SceneController {
 public:
  static inline Ref<HomeManager> Instance;

  static inline Event<> OnHomeLoadTribeFinish;  // a village has been loaded
  static inline Event<int /*tribe_id*/> OnSetTribe;
  static inline Event<> OnBuildingQueueUpdated;  // work on a building has begun or ended, or a building was destroyed
  static inline Event<Avatar&> OnAvatarBecomeMember;

  // These fields are set in the scene file
  Ref<SceneObject> StartPoint, EndPoint;  // left and right end of the village, before plots are added to it
  Ref<SceneObject> MapUILayer;            // parent of the sea map, and of the camera while the map is shown
  Ref<MineEggBlock> MineEggRoot;

  bool FinishInitialHome = false;  // whether a village has been loaded since the scene "home" was started
  std::vector<RecordPtr<TribeInst>> PKTargetTribeList;  // the opponents that the arena has offered last
  int PKTargetRank = 0;                                 // the player's rank when the arena offered PKTargetTribeList

  int TribeInstID() const { return m_tribe_id; }  // the tribe whose village is shown
  TribeInst* MyTribe() const;
  TribeInst* ShownTribe() const override { return MyTribe(); }
  // Loads the village of a tribe. If `island_inst` is given, the player can attack the tribe there to win this island.
  void ReloadTribe(int tribe_inst_id, IslandInst* island_inst = nullptr);
  void OnClickBackHome();

  bool CurShowMap() const { return m_cur_show_map; }
  void SetCamera(bool show_map);
  // Opens the sea map at a target, such as a task or an island. For MapType::None, the map chooses the target itself.
  virtual void ShowMap(MapType /*maptype*/, int /*target_id*/) {}

  void TryUpgrade(Building& building);  // upgrades the building, or tells the player what is missing for it
  bool HasBuilding(int proto_id) const override;
  void GoToBuilding(int proto_id) override;
  SceneObject* BuildingModel(int proto_id, SceneObject& parent) const override;

  // Lets a text such as "Wood +12" float up.
  static void ShowGain(SceneObject& parent, Vec3 place, const std::string& name, int count);
  // Shows how much experience the tribe gets for an action, as a text that rises from `target`. For an upgrade,
  // `count` is the old grade of the building.
  void ShowAddExpByType(GameBehaviour& target, TribeExpEvent tevent, int count);
  // Lets an icon of diamonds, money or wood fly from a world position to its counter on the screen.
  virtual void ShowFloatUpResources(int /*product_id*/, Vec3 /*from*/) {}

  UIFogBoard* PutUpCurtain() override;
  BGMusic::BGMType Music() const override;

 protected:
  void Created() override;
  void Start() override;

  // Steps that the derived class adds when a village is loaded, or when the view changes between village and sea map.
  virtual UIFogBoard* PutUpCurtainForVisit() { return PutUpCurtain(); }
  virtual void OnFirstTribeLoaded() {}
  virtual void ShowTribeInfo() {}
  virtual void OnHomeInitialized() {}
  virtual void ShowGameState(Common::GameState /*state*/) {}
  virtual void UpdateBtnStatus(bool /*is_map*/) {}

  bool IsOwnTribeShown() const;
  // Loads the player's own village immediately. ReloadTribe would first hide the old village behind a curtain.
  void ReloadOwnTribeAtOnce();

  RecordPtr<IslandInst> m_cur_bind_island;
  Ref<GameBehaviour> m_wait_to_reward_target;  // the building at which the next rewards for work appear

 private:
  void SetTribe(int tribe_inst_id, IslandInst* island_inst);
  void LoadChosenVillage();
  void ShowChosenVillage();
  void ConfirmBuildingPlaces();
  void FinishFirstLoad();
  void Tick();
  void RefreshIslandTributes();
  TributeBoat* CreateTributeBoat(ProductType ptype, const std::vector<Ref<SceneObject>>& path);

  void ListenToBuildings();
  void OnCreateNewBuildingData(BuildingInst& inst);

  Ref<SceneObject> FrontRoot;  // shown only in the player's own village
  Template<TributeBoat> PrefabTributeBoat;

  int m_tribe_id = 0;
  bool m_cur_show_map = false;
  Vec3 m_last_mapcam_pos;
  TimedCall m_tick;
  int m_seconds_since_boats = 0;  // since the last check whether boats with tribute are due
  Ref<TributeBoat> m_boat_woods, m_boat_money;

  OPTIONAL_FIELDS(HomeManager, StartPoint, EndPoint, MapUILayer, MineEggRoot, FrontRoot, PrefabTributeBoat)
  OPERATIONS(HomeManager, OnClickBackHome)
};
