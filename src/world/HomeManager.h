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

// Runs the scene "home": puts a tribe on the strip, the player's own or another, and switches between the strip and
// the sea map. All that is a screen belongs to its heir, HomeScreen.
class HomeManager : public SceneController {
 public:
  static inline Ref<HomeManager> Instance;

  static inline Event<> OnHomeLoadTribeFinish;  // a tribe stands on the strip
  static inline Event<int /*tribe_id*/> OnSetTribe;
  static inline Event<> OnBuildingQueueUpdated;  // work on a building has begun or ended
  static inline Event<Avatar&> OnAvatarBecomeMember;

  // Set on the scene
  Ref<SceneObject> StartPoint, EndPoint;  // the ends of the strip
  Ref<SceneObject> MapUILayer;            // far from the strip; the camera hangs there while the sea map is shown
  Ref<MineEggBlock> MineEggRoot;

  bool FinishInitialHome = false;                       // the first tribe has been loaded
  std::vector<RecordPtr<TribeInst>> PKTargetTribeList;  // the opponents that the arena last offered
  int PKTargetRank = 0;                                 // to whom it offered them

  int TribeInstID() const { return m_tribe_id; }  // of the tribe that is shown
  TribeInst* MyTribe() const;
  TribeInst* ShownTribe() const override { return MyTribe(); }
  // Shows that tribe, behind the curtain. With the island that it was reached through, it can be attacked.
  void ReloadTribe(int tribe_inst_id, IslandInst* island_inst = nullptr);
  void OnClickBackHome();

  bool CurShowMap() const { return m_cur_show_map; }
  void SetCamera(bool show_map);
  virtual void ShowMap(MapType /*maptype*/, int /*target_id*/) {}  // MapType::None: where it was left

  void TryUpgrade(Building& building);  // or says what is missing
  bool HasBuilding(int proto_id) const override;
  void GoToBuilding(int proto_id) override;
  SceneObject* BuildingModel(int proto_id, SceneObject& parent) const override;

  static void ShowGain(SceneObject& parent, Vec3 place, const std::string& name, int count);  // it floats up, in green
  void ShowAddExpByType(GameBehaviour& target, TribeExpEvent tevent, int count);
  // The icon of diamonds, money or wood flies from that place of the scene to its counter.
  virtual void ShowFloatUpResources(int /*product_id*/, Vec3 /*from*/) {}

  UIFogBoard* LayFogBoard() override;
  BGMusic::BGMType Music() const override;

 protected:
  void Created() override;
  void Start() override;

  // The steps of a load and of a change of view that concern screens, in the order in which they come.
  virtual UIFogBoard* LayCurtainForVisit() { return LayFogBoard(); }
  virtual void OnFirstTribeLoaded() {}
  virtual void ShowTribeInfo() {}
  virtual void OnHomeInitialized() {}
  virtual void ShowGameState(Common::GameState /*state*/) {}
  virtual void UpdateBtnStatus(bool /*is_map*/) {}

  bool IsOwnTribeShown() const;
  void ReloadOwnTribeAtOnce();  // without a curtain, for who is about to leave the strip

  RecordPtr<IslandInst> m_cur_bind_island;
  Ref<GameBehaviour> m_wait_to_reward_target;  // over which experience was last shown

 private:
  void SetTribe(int tribe_inst_id, IslandInst* island_inst);
  void OnFillFogFinish();
  void SettleNewBuildings();
  void FinishFirstLoad();
  void Tick();
  void RefreshIslandTributes();
  TributeBoat* CreateTributeBoat(ProductType ptype, const std::vector<Ref<SceneObject>>& path);

  void ListenToBuildings();
  void OnCreateNewBuildingData(BuildingInst& inst);

  Ref<SceneObject> FrontRoot;  // what only the player's own strip shows
  Template<TributeBoat> PrefabTributeBoat;

  int m_tribe_id = 0;
  bool m_cur_show_map = false;
  Vec3 m_last_mapcam_pos;
  TimedCall m_tick;
  int m_refresh_time = 0;  // seconds towards the next look at the tribute
  Ref<TributeBoat> m_boat_woods, m_boat_money;

  OPTIONAL_FIELDS(HomeManager, StartPoint, EndPoint, MapUILayer, MineEggRoot, FrontRoot, PrefabTributeBoat)
  OPERATIONS(HomeManager, OnClickBackHome)
};
