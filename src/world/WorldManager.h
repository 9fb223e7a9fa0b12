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

// Where a scene wants a building or an avatar of that row: the middle of its foot, below AvatarRoot.
class ScenePlace : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  int ProtoID = 0;
  FIELDS(ScenePlace, ProtoID)
};

// The strip of land that the home and the battle play on: the buildings that stand along it, the camera that slides
// along it, and the layers of scenery behind it. Places are those below AvatarRoot; a building's is its left end.
class WorldManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<WorldManager> Instance;

  static inline Event<Building&> OnCreateBuilding;  // one that has no place in the scene
  static inline Event<> OnUpdateBuildingPos;
  // The player has exchanged them.
  static inline Event<Building& /*building*/, Building& /*next_building*/> OnBuildingMove;
  static inline Event<> OnCameraStopBind;
  static inline Event<bool /*static_camera*/> OnChangeCameraStatus;

  // Set on the scene
  Ref<Camera> MainCamera;
  Ref<SceneObject> AvatarRoot;              // the parent of all that stands on the strip
  Ref<SceneObject> WorldBGRoot;             // the parent of the layers; it hangs on the camera
  std::vector<Ref<SceneObject>> RootPath1;  // the way of the boat with wood, from the sea to the shore
  std::vector<Ref<SceneObject>> RootPath2;  // and of that with money
  float BuildingStartPosX = 0;              // where the line-up of a battle begins
  float MaxAvatarY = 100;

  // --- the tribes and their buildings ---

  int MyTribeInstID = 0;  // whose strip it is: in a battle, the defender's
  int AttackTribeInstID = 0;
  std::array<Ref<Building>, 2> HomeList;  // by team
  TribeInst* MyTribeInst() const;
  const TribeData* MyTribeData() const;
  TribeInst* AttTribeInst() const;

  void InitialWorld(int tribe_inst_id, const std::string& scene_name);
  void LoadScene(int tribe_inst_id, int att_tribe_inst_id);
  void ClearScene();
  // Null for a record that has its building already, or lacks row or template.
  Building* CreateBuilding(BuildingInst* inst, int team);
  Building* CreateLocalBuilding(int building_id, int position);
  void AddToVillage(BuildingInst& inst);                                     // at home; it asks to be looked at
  int CreateBuildingsByTribe(TribeInst& tribe_inst, int team, int cur_idx);  // gives how many
  // A figure of nobody's tribe that lives here until the next load. Null without row or template.
  Avatar* CreateVillager(int proto_id, Vec3 position);
  void UpdateBuildingPos();
  void ReCalcRightMargin();

  // The next building on that side that can be moved, and the exchange of two such.
  Building* FindMovableNeighbour(const Building& building, bool to_left) const;
  void SwapBuildings(Building& building, Building& next_building);

  const std::vector<Ref<Building>>& BuildingList() const { return m_building_list; }  // from left to right
  // Without ruins, the oldest first.
  std::vector<Building*> FindBuildingsByID(int building_id) const;
  std::vector<Building*> FindBuildingsByType(BuildingType btype) const;
  static Building* OldestBuilding(int building_id);  // the one that everybody means; null also without a strip
  Building* GetBuildingByPosition(int position) const;
  Building* FindBuildingByInstID(int building_inst_id) const;
  Building* FindBuildingByGameBehaviourID(int gid) const;
  // Of those that can be attacked.
  Building* FindFirstBlockBuilding(int target_team) const;
  Building* FindNearestBuilding(Vec3 pos, int team) const;
  Building* MyWoods() const;
  static Vec3 GetTargetPos(const GameBehaviour& target, int avatar_team);  // the end that the team comes to first

  float MarginLeft() const { return StartLine.x; }
  float MarginRight() const { return EndLine.x; }
  float MovementLength() const { return EndLine.x - StartLine.x; }
  Vec3 StartLine, EndLine;
  float RoomBeforeStart = 0;  // that the camera may show there, where it is more than CameraMargin
  static constexpr float MaxAvatarZ = 1950, PosZtoY = 10;  // who walks higher up is farther away
  static float CurAspect();                                // units in a pixel
  static float ScreenWidth();                              // in units

  // The templates of models; null without row or template.
  static const SceneObject* GetBuildingMesh(int building_id);
  static const SceneObject* GetMakeupMesh(int makeup_id);
  static const SceneObject* GetAvatarMesh(int avatar_id);
  static const SceneObject* GetHorseMesh(int horse_id);

  // --- the camera; with check_bound it stays between the ends of the strip ---

  void MoveCameraToPos(Vec3 point, float time, bool check_bound);
  void MoveCameraToTarget(GameBehaviour& target, float time = 1) { MoveCameraToTarget(target, 0, time, true); }
  void MoveCameraToTarget(GameBehaviour& target, float delta_x, float time, bool check_bound);
  void GlideTo(GameBehaviour& target, float time = 1);  // and follows nobody any more
  void SetBindingCamera(GameBehaviour& target, float move_time) { SetBindingCamera(target, 0, move_time, true); }
  void SetBindingCamera(GameBehaviour& target, float delta_x, float move_time, bool check_bound);
  void StopBindingCamera();
  void UpdateCameraPos(Vec3 point, bool check_bound);  // at once
  Vec3 CheckPositionBounds(Vec3 point) const;
  Vec3 CameraPos() const;

  void PressDragCamera(bool press);
  void DragCamera(Vec2 delta);  // in pixels
  void ResetMomentum() { m_momentum = 0; }

  GameBehaviour* CurBindTarget() const { return m_cur_bind_target.Get(); }
  bool IsCameraDragged() const { return m_drag_started; }
  bool CameraIsFree() const { return !m_cur_bind_target && !m_moving_camera && !m_drag_started; }
  bool StaticCamera() const { return m_static_camera; }  // it cannot be dragged
  void SetStaticCamera(bool static_camera);
  float RightPointMargin() const { return m_right_point_magin; }
  void SetRightPointMargin(float x) { m_right_point_magin = x; }
  bool IsInsideScreen(Vec3 point, const GameBehaviour* target, bool cur_visible) const;

  // Lets the camera look at something else, below that parent, until it is called back to the strip.
  void LendCamera(SceneObject& parent, Vec3 position);
  void RecallCamera(float x);
  bool HasCamera() const { return MainCamera && !m_is_camera_lent; }

  // --- effects on the whole picture ---

  // The scenery is grey from the first start to the last finish. A skill shows its banner, too.
  void StartFullScreenSkillEffect(FightSkill* skill);
  void FinishFullScreenSkillEffect(FightSkill* skill, float fadeout_time);
  EffectBase* CreateSkyEffect(const Template<SceneObject>& prefab_effect);
  void ChangeColorFilterEffect(Color saturation, Color balance_light, Color balance_dark, float brightness_master,
                               float brightness_light, float brightness_grey, float brightness_dark);
  void ResetColorFilterEffect();

 private:
  // A layer of scenery, as the scene has it on the lowest screen.
  struct Layer {
    Ref<FreePicture> Picture;
    int Number = 0;  // 1 is the ground, 3 the sky
    Rect Part;
    float Height = 0;
  };
  // What drifts in front of the sky.
  struct Drifter {
    Ref<SceneObject> Object;
    Vec3 Origin;
    float Rate = 0;
  };

  void Created() override;
  void Step(float seconds) override;
  void Destroyed() override;

  void LoadVillage(TribeInst& tribe);
  void AddVillage(const TribeInst& tribe);  // what does not stand yet
  void PlaceVillage();
  void OnVillageCorrected();
  void CreateMine(std::string_view marker_name, int building_id);
  void LoadBattleLine(TribeInst& defender);
  void CreateHomeAttacker();
  void CreatePeople();
  void ForgetVillagers();
  Building* AddBuilding(BuildingInst* inst, int team);
  void LayOutBattleLine();
  void OnBuidDestroied(Building& building);

  void StepGlide(float seconds);
  void StepCoasting();
  void UpdateCameraLimits();

  void FindLayers();
  void LoadBattleBackground(const std::string& scene_name);
  void FitToScreen();
  void UpdateSceneBG();
  Routine DimWhile(PooledRef<EffectBase> effect);
  Rect PartOf(const Layer& layer, float camera_x) const;

  Vec3 BuildingLinePos;
  float CameraMargin = 200;  // how far the camera may look beyond the ends
  std::vector<Ref<ScenePlace>> InitBuildingList, InitAvatarList;
  float PlotWidth = 305;  // what a building takes up that stands behind these places
  float VillagerScale = 1;
  float momentumAmount = 35;
  bool NoFrontBG = true;  // the second layer is a far one, at the top; else it is a near one, at the bottom
  float WorldBGMoveSpeed = 0.0005f, SceenBGSpeed2 = 0.85f, SceenBGSpeed3 = 0.65f;
  Ref<SceneObject> WorldLayerSky, LensFlareObj, CloudObj;
  Ref<BravoX> MainColorFilter;

  mutable RecordPtr<TribeInst> m_my_tribe_inst, m_att_tribe_inst;
  RecordPtr<BuildingInst> m_home_att_inst;
  std::vector<Ref<Building>> m_building_list, m_block_building_list;
  std::vector<PooledRef<Avatar>> m_villagers;
  std::vector<RecordPtr<AvatarInst>> m_villager_insts;

  float m_further_way = 0;  // by which the end of the home strip has moved on

  float m_left_point_magin = 0, m_right_point_magin = 0;  // between which the camera stays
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
  std::vector<Drifter> m_drifters;
  Vec2 m_screen;         // in units, as all was last fitted to it
  float m_ground_y = 0;  // of AvatarRoot on the lowest screen
  int m_fullscreen_effect_count = 0;

  FIELDS(WorldManager, BuildingStartPosX, MaxAvatarY, BuildingLinePos, CameraMargin, PlotWidth, VillagerScale,
         momentumAmount, NoFrontBG, WorldBGMoveSpeed, SceenBGSpeed2, SceenBGSpeed3)
  OPTIONAL_FIELDS(WorldManager, MainCamera, AvatarRoot, WorldBGRoot, RootPath1, RootPath2, InitBuildingList,
                  InitAvatarList, WorldLayerSky, LensFlareObj, CloudObj, MainColorFilter)
};
