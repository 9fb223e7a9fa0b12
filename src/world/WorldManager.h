#pragma once

#include <array>
#include <string>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/scene/Component.h"

class Avatar;
class AvatarInst;
class BravoX;
class Building;
class BuildingInst;
class Camera;
class EffectBase;
class FightSkill;
class FreePicture;
class GameBehaviour;
class TribeInst;
struct BuildingType;
struct TribeData;

// Marks the place of a building or an avatar in a scene: the middle of its lower edge. ProtoID is the kind of building
// or avatar that belongs to this place.
class ScenePlace : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  int ProtoID = 0;
  FIELDS(ScenePlace, ProtoID)
};

// The land on which the village and all battles are, with its buildings, its camera and the scenery. The position of a
// building is its left end.
class WorldManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<WorldManager> Instance;

  // Raised in a battle for each building, but in the village only for mines and for buildings that the player adds.
  static inline Event<Building&> OnCreateBuilding;
  static inline Event<> OnUpdateBuildingPos;
  // The player has moved `building`, which has changed places with `next_building`.
  static inline Event<Building& /*building*/, Building& /*next_building*/> OnBuildingMove;
  static inline Event<> OnCameraStopBind;
  static inline Event<bool /*static_camera*/> OnChangeCameraStatus;

  // The scene file can set these fields
  Ref<Camera> MainCamera;
  Ref<SceneObject> AvatarRoot;              // parent of buildings, avatars and projectiles
  Ref<SceneObject> WorldBGRoot;             // parent of the scenery; a child of the camera
  std::vector<Ref<SceneObject>> RootPath1;  // path of the boat that brings wood, from the sea to the shore
  std::vector<Ref<SceneObject>> RootPath2;  // path of the boat that brings money
  float BuildingStartPosX = 0;              // x at which the buildings begin in a battle; in a duel, they begin at 0
  float MaxAvatarY = 100;                   // the backmost lane, in which bosses walk

  // --- the tribes and their buildings ---

  int MyTribeInstID = 0;  // the tribe whose village is shown; in a battle, the defender
  int AttackTribeInstID = 0;
  std::array<Ref<Building>, 2> HomeList;  // the main building of each team
  TribeInst* MyTribeInst() const;
  const TribeData* MyTribeData() const;
  TribeInst* AttTribeInst() const;

  void InitialWorld(int tribe_inst_id, const std::string& scene_name);
  void LoadScene(int tribe_inst_id, int att_tribe_inst_id);  // att_tribe_inst_id is 0 for a village
  void ClearScene();
  // Returns null if the building exists already, or if its kind is unknown.
  Building* CreateBuilding(BuildingInst* inst, int team);
  Building* CreateLocalBuilding(int building_id, int position);  // without a record on the server
  void AddToVillage(BuildingInst& inst);                         // shows a new building at home
  // Creates the tribe's buildings for a battle, and returns their number. The places of the defenders are numbered
  // from `first_position` on.
  int CreateBuildingsByTribe(TribeInst& tribe_inst, int team, int first_position);
  // Creates a figure that belongs to no tribe. ClearScene removes it. Returns null if the tables or templates have no
  // such figure.
  Avatar* CreateVillager(int proto_id, Vec3 position);
  void UpdateBuildingPos();
  void ReCalcRightMargin();

  // Returns the neighbour that can change places with the building, or null if there is none.
  Building* FindMovableNeighbour(const Building& building, bool to_left) const;
  void SwapBuildings(Building& building, Building& next_building);

  const std::vector<Ref<Building>>& BuildingList() const { return m_building_list; }  // from left to right
  // The next two functions return the buildings with this id or of this type, the oldest first, without destroyed ones.
  std::vector<Building*> FindBuildingsByID(int building_id) const;
  std::vector<Building*> FindBuildingsByType(BuildingType btype) const;
  // A tribe may have several buildings of one kind. Missions, buttons and workers refer to the oldest. Returns null if
  // there is none.
  static Building* OldestBuilding(int building_id);
  Building* GetBuildingByPosition(int position) const;
  Building* FindBuildingByInstID(int building_inst_id) const;
  Building* FindBuildingByGameBehaviourID(int gid) const;
  // FindFirstBlockBuilding and FindNearestBuilding only find buildings of the given team that can be attacked. The
  // first function returns the leftmost of those that block the road.
  Building* FindFirstBlockBuilding(int target_team) const;
  Building* FindNearestBuilding(Vec3 pos, int team) const;

  Building* MyWoods() const;  // the forest of the village, in which its workers cut wood
  // Attackers reach a building at its left edge, and defenders at its right edge.
  static Vec3 GetTargetPos(const GameBehaviour& target, int avatar_team);

  float MarginLeft() const { return StartLine.x; }
  float MarginRight() const { return EndLine.x; }
  float MovementLength() const { return EndLine.x - StartLine.x; }
  Vec3 StartLine, EndLine;
  // How far the camera may look beyond the left end of the land, if this is more than CameraMargin.
  float RoomBeforeStart = 0;
  // Avatars walk in several lanes. The higher a lane is on the screen, the farther away it is: its z grows by PosZtoY
  // for each unit of height, up to MaxAvatarZ.
  static constexpr float MaxAvatarZ = 1950, PosZtoY = 10;
  static float CurAspect();    // despite its name, the number of screen units per pixel
  static float ScreenWidth();  // in screen units

  // Each of these functions returns the template of a model, or null if there is none.
  static const SceneObject* GetBuildingMesh(int building_id);
  static const SceneObject* GetMakeupMesh(int makeup_id);
  static const SceneObject* GetAvatarMesh(int avatar_id);
  static const SceneObject* GetHorseMesh(int horse_id);

  // --- the camera (WorldManagerCamera.cpp); with check_bound, it stays within its limits ---

  void MoveCameraToPos(Vec3 point, float time, bool check_bound);
  void MoveCameraToTarget(GameBehaviour& target, float time = 1) {
    MoveCameraToTarget(target, /*delta_x=*/0, time, /*check_bound=*/true);
  }
  void MoveCameraToTarget(GameBehaviour& target, float delta_x, float time, bool check_bound);
  void GlideTo(GameBehaviour& target, float time = 1);  // moves to the target once, without following it
  void SetBindingCamera(GameBehaviour& target, float move_time) {
    SetBindingCamera(target, /*delta_x=*/0, move_time, /*check_bound=*/true);
  }
  void SetBindingCamera(GameBehaviour& target, float delta_x, float move_time, bool check_bound);
  void StopBindingCamera();
  void UpdateCameraPos(Vec3 point, bool check_bound);  // moves the camera there at once
  Vec3 CheckPositionBounds(Vec3 point) const;
  Vec3 CameraPos() const;

  void PressDragCamera(bool press);
  void DragCamera(Vec2 pixels);
  void ResetMomentum() { m_momentum = 0; }

  GameBehaviour* CurBindTarget() const { return m_cur_bind_target.Get(); }
  bool IsCameraDragged() const { return m_drag_started; }
  bool CameraIsFree() const { return !m_cur_bind_target && !m_moving_camera && !m_drag_started; }
  bool StaticCamera() const { return m_static_camera; }  // whether the player cannot drag the camera
  void SetStaticCamera(bool static_camera);
  float RightPointMargin() const { return m_right_point_magin; }
  void SetRightPointMargin(float x) { m_right_point_magin = x; }
  bool IsInsideScreen(Vec3 point, const GameBehaviour* target, bool cur_visible) const;

  // The village and the sea map share one camera. While it is lent to the sea map, the village is not visible.
  void LendCamera(SceneObject& parent, Vec3 position);
  void RecallCamera(float x);
  bool HasCamera() const { return MainCamera && !m_is_camera_lent; }

  // --- effects on the whole picture (WorldManagerBackground.cpp) ---

  // Powerful skills darken the scenery and show a banner. The scenery stays dark until the last of them has finished.
  void StartFullScreenSkillEffect(FightSkill* skill);
  void FinishFullScreenSkillEffect(FightSkill* skill, float fadeout_time);
  EffectBase* CreateSkyEffect(const Template<SceneObject>& prefab_effect);
  void ChangeColorFilterEffect(Color saturation, Color balance_light, Color balance_dark, float brightness_master,
                               float brightness_light, float brightness_grey, float brightness_dark);
  void ResetColorFilterEffect();

 private:
  // A layer of the scenery, as it is in the scene file. FitLayer and PartOf adapt it to the screen.
  struct Layer {
    Ref<FreePicture> Picture;
    int Number = 0;  // 1 for the ground, 2 for the middle, 3 for the sky
    Rect Part;       // the part of the picture that is visible
    float Height = 0;
  };
  // An object in front of the sky, such as a cloud, that moves slowly when the camera moves.
  struct SkyObject {
    Ref<SceneObject> Object;
    Vec3 Origin;
    float Rate = 0;  // how many units the object moves while the sky picture moves by its full width
  };

  void Created() override;
  void Step(float seconds) override;
  void Destroyed() override;

  void LoadVillage(TribeInst& tribe);
  void AddMissingBuildings(const TribeInst& tribe);
  void ArrangeVillage();
  void OnVillageCorrected();
  void CreateMine(std::string_view marker_name, int building_id);
  void LoadBattleLine(TribeInst& defender);
  void CreateHomeAttacker();
  void CreateResidents();
  void RemoveVillagerRecords();
  std::vector<BuildingInst*> BuildingsForLine(const TribeInst& tribe) const;
  Building* AddBuilding(BuildingInst* inst, int team);
  void LayOutBattleLine();
  void OnBuidDestroied(Building& building);

  void StepGlide(float seconds);
  void StepCoasting();
  void UpdateCameraLimits();

  void FindLayers();
  void LoadBattleBackground(const std::string& scene_name);
  void FitToScreen();
  void FitLayer(const Layer& layer);
  void UpdateSceneBG();
  Routine DimWhile(PooledRef<EffectBase> effect);
  Rect PartOf(const Layer& layer, float camera_x) const;
  Rect PartOfRepeatedPicture(const Layer& layer, float camera_x) const;

  Vec3 BuildingLinePos;
  float CameraMargin = 200;  // how far the camera may look beyond the left and right end of the land
  std::vector<Ref<ScenePlace>> InitBuildingList, InitAvatarList;
  float PlotWidth = 305;  // width of a plot that is added when the scene has too few places for the buildings
  float VillagerScale = 1;
  float momentumAmount = 35;
  // True: the middle layer of the scenery is a part of the background. False: it is in the foreground, at the lower
  // edge of the screen.
  bool NoFrontBG = true;
  float WorldBGMoveSpeed = 0.0005f, SceenBGSpeed2 = 0.85f, SceenBGSpeed3 = 0.65f;
  Ref<SceneObject> WorldLayerSky, LensFlareObj, CloudObj;
  Ref<BravoX> MainColorFilter;

  mutable RecordPtr<TribeInst> m_my_tribe_inst, m_att_tribe_inst;
  RecordPtr<BuildingInst> m_home_att_inst;
  std::vector<Ref<Building>> m_building_list, m_block_building_list;
  std::vector<PooledRef<Avatar>> m_villagers;
  std::vector<RecordPtr<AvatarInst>> m_villager_insts;

  float m_length_of_added_plots = 0;  // how much longer the village is than in the scene file

  float m_left_point_magin = 0, m_right_point_magin = 0;  // lowest and highest x of the camera
  bool m_moving_camera = false, m_moving_check_bound = false;
  float m_tar_cam_x = 0, m_total_move_time = 0, m_cur_move_time = 0;
  PooledRef<GameBehaviour> m_cur_bind_target;
  float m_binding_delta_x = 0, m_binding_moving_time = 1;
  bool m_press_camera = false, m_drag_started = false;
  float m_momentum = 0;
  bool m_static_camera = false;
  bool m_is_camera_lent = false;
  Ref<SceneObject> m_camera_parent;

  std::vector<Layer> m_layers;
  std::vector<SkyObject> m_sky_objects;
  Vec2 m_screen;         // size of the screen at the last FitToScreen
  float m_ground_y = 0;  // y of AvatarRoot in the scene file
  int m_fullscreen_effect_count = 0;

  FIELDS(WorldManager, BuildingStartPosX, MaxAvatarY, BuildingLinePos, CameraMargin, PlotWidth, VillagerScale,
         momentumAmount, NoFrontBG, WorldBGMoveSpeed, SceenBGSpeed2, SceenBGSpeed3)
  OPTIONAL_FIELDS(WorldManager, MainCamera, AvatarRoot, WorldBGRoot, RootPath1, RootPath2, InitBuildingList,
                  InitAvatarList, WorldLayerSky, LensFlareObj, CloudObj, MainColorFilter)
};
