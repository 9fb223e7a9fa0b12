#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/rows/AvatarRows.h"
#include "model/base/Teams.h"
#include "platform/model/Clip.h"
#include "platform/scene/Component.h"
#include "platform/sound/Sound.h"

class Avatar;
class AvatarSkeletonController;
class BoxCollider;
class Buff;
class ClipPlayer;
class EffectBase;
class FightSkill;
class GameBehaviour;
class MeshColor;
class Renderer;
class UIHpBar;
struct BuffData;

ENUM(BuffStateType, None, Dizzy, Ghost, Hard, Stone, Thief, Shake, NoBack, NoDizzy, NoStone)
ENUM(TargetType, None = 0, Friend = 1, Enemy = 2, MySelf = 4)  // bits

// The direction in which a team advances along the strip: -1 (left) for the defending team, 1 (right) for all others.
constexpr float Forward(int team) { return team == DefendingTeam ? -1.0f : 1.0f; }

// A weak reference to a target. It becomes empty when the target is taken off the field, even if its object is used
// again for another unit.
class TargetRef {
 public:
  TargetRef() = default;
  TargetRef(GameBehaviour* target);

  GameBehaviour* Get() const;
  explicit operator bool() const { return Get() != nullptr; }
  GameBehaviour* operator->() const { return &*m_target; }
  GameBehaviour& operator*() const { return *m_target; }

 private:
  Ref<GameBehaviour> m_target;
  int m_removals = 0;
};

// Base of most things in the world: avatars, horses, buildings, projectiles and decorations. Each has a model, a body
// size, a team, hit points and buffs.
class GameBehaviour : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Event<GameBehaviour&> OnBehaviourOnClick;
  Event<GameBehaviour&> OnHPChanged;

  int GameBehaviorID = 0;    // unique ID of this object
  int ProtoID = 0;           // ID of its row in the table for this type of object, such as AvatarDB
  int InstID = 0;            // ID of the record that this object shows, such as an AvatarInst
  int Team = AttackingTeam;  // one of the constants in Teams.h, or Raid::Team
  bool OnlyForDisp = false;  // a copy that a panel shows, outside the world

  virtual AvatarType MyAvatarType() const { return AvatarType::None; }
  bool IsBuilding() const { return MyAvatarType() == AvatarType::Building; }
  bool IsHero() const { return MyAvatarType() == AvatarType::Hero; }
  virtual Avatar* AsAvatar() { return nullptr; }
  const Avatar* AsAvatar() const { return const_cast<GameBehaviour*>(this)->AsAvatar(); }
  int TargetTeam() const;  // the team of this object's enemies

  // --- position and size, in the coordinates of AvatarRoot ---

  static SceneObject* AvatarRoot();  // parent of buildings, avatars and projectiles; null without a WorldManager
  Vec2 BodyRect;                     // width and height
  virtual Vec3 CurPos() const { return Object().Position + Vec3{m_base_pos_x, 0, 0}; }
  virtual Rect MyRect() const { return {Object().Position.x, Object().Position.y, BodyRect.x, BodyRect.y}; }
  Vec3 CurEdgeFrontPos() const { return CurPos() + Vec3{Forward(Team) * BodyRect.x / 2, 0, 0}; }
  float FarFromHere(const Vec3& position) const;  // horizontal distance to the nearer edge of the body, 0 inside
  Vec3 CurWorldPos() const;                       // in the coordinates of the scene, unlike the others here

  // How far from its real position (CurPos) the object is drawn, for example to spread out warriors in a crowd.
  Vec2 DrawOffset;
  Vec3 DrawnPos() const { return CurPos() + Vec3{DrawOffset.x, DrawOffset.y, 0}; }
  Vec3 HitPosInWorld() const;

  // --- the model ---

  Template<SceneObject> PrefabMesh;
  Ref<SceneObject> ModelRoot;
  // If the list is not empty, each of its objects gets a copy of the model, and ModelRoot gets none.
  std::vector<Ref<SceneObject>> ModelRootList;
  bool AutoBounds = true;       // whether BodyRect is measured from the model
  bool IsSkeletonAnim = false;  // whether an AvatarSkeletonController plays the animations
  int RenderQueue = 0;          // added to the draw order of all parts of the model
  Vec2 DeltaCollider;
  std::string IdlePointName, Idle2PointName, ShootPointName, HitPointName;
  Ref<SceneObject> IdlePoint, Idle2Point, ShootPoint, HitPoint, DestroyPoint;
  Ref<AvatarSkeletonController> MySkeleton;
  bool CurFaceToLeft = false;
  float OrgScaleValue = 1;
  // If this is -1, FaceTo cannot turn a model without a skeleton to the right.
  float OrgDirX = 1;

  // Replaces the model. Keeps the present model if `mesh` is null, or is the template of that model.
  virtual void UpdateMesh(const SceneObject* mesh, bool calc_bounds);
  virtual void ClearMesh();
  virtual void UpdateMeshColor();           // tells the MeshColor component which parts it has to colour
  void InitialModelPositionAndCollision();  // puts a building's model at the middle of the building
  SceneObject* GetModelRoot() const;
  SceneObject* FindPointByName(std::string_view name) const;
  SceneObject* CurBaseMeshObj() const {
    return m_cur_mesh_obj_list.empty() ? nullptr : m_cur_mesh_obj_list.back().Get();
  }
  const std::vector<Ref<SceneObject>>& CurMeshObjList() const { return m_cur_mesh_obj_list; }
  const std::vector<Ref<Renderer>>& CurMeshRenders() const { return m_base_mesh_obj_list; }
  MeshColor* CurMeshColor() const { return m_cur_mesh_color.Get(); }  // null outside the home and battle scenes
  BoxCollider* CurBoxCollider() const { return m_collider.Get(); }
  void SetVisible(bool visible);
  virtual void FaceTo(bool face_left);

  // Returns the length of the clip in seconds, or 0 if none was started. With `flip`, the model turns its back on the
  // enemy during the animation.
  virtual float PlayAnimation(std::string_view anim_name, bool flip = false);
  void RevertLastAnimation();
  virtual void ChangeAnimSpeed(float speed);
  float CurAnimSpeed() const { return m_cur_anim_speed; }
  const std::string& CurAnimName() const { return m_cur_anim_name; }
  const std::string& LastAnimName() const { return m_last_anim_name; }
  void SetCurAnimName(std::string_view name) { m_cur_anim_name = name; }
  bool IsAnimationPlaying(std::string_view anim_name = "") const;  // "" stands for any animation
  bool HasAnimationClip(std::string_view anim_name) const;
  bool IsAnimClipLooping(std::string_view anim_name) const;

  // --- fighting ---

  float MaxHP = 0;
  float CurAttPhysx = 0, CurAttMagic = 0, CurDefPhysx = 0, CurDefMagic = 0;
  float ShootDistance = 100, ShootRangeMin = 0;
  // In battle: the distance to the end of the battlefield towards which the object's team marches. Not valid for dead
  // units, or for temporary units (Avatar::IsTempLife), which some skills summon.
  float CurDistToTarget = 0;
  int TrySkillCount = 0;  // part of the random seed; grows with each random decision about a skill
  TargetRef CurTarget;
  std::vector<Ref<Avatar>> AttakerList;  // for buildings: the fighters that have walked up to it to attack it

  float CurHP() const { return m_cur_hp; }
  void SetCurHP(float value);      // clamped to 0..MaxHP
  void SetInitialHP(float value);  // at the beginning of a life: raises no event and leaves the HP bar alone
  float CurAttack() const { return CurAttPhysx > 0 ? CurAttPhysx : CurAttMagic; }
  bool LongShot() const;
  virtual void TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect);
  void Heal(float hp) { SetCurHP(m_cur_hp + hp); }
  virtual void ToDie(GameBehaviour* killer);

  float HPBarHeight = 0;  // height of the bar above the object's origin; 0 for a default height; ignored for riders
  virtual void InitialHPBar();
  void UpdateHPBar();
  UIHpBar* CurHPBar() const { return m_hp_bar.Get(); }

  // --- buffs ---

  int TotalBuffCount = 0;  // how many buffs this object has ever had

  void AddBuff(int buff_id, FightSkill* owner_skill, TargetType target_type);
  void AddBuff(const BuffData& data, FightSkill* owner_skill, TargetType target_type);
  virtual bool CanAffectBuff() const { return true; }
  Buff* FindBuff(int buff_id) const;
  void RemoveBuff(int buff_id);
  void ClearBuffs();
  void OnBuffDestroied(Buff& buff);

  virtual void AppendOutOfControl() { ++m_outofcontrol_count; }
  virtual void ReleaseOutOfControl() { m_outofcontrol_count -= m_outofcontrol_count > 0; }
  void ResetOutofControl() { m_outofcontrol_count = 0; }
  int OutOfControlCount() const { return m_outofcontrol_count; }
  // Several buffs can cause the same state, so each state has a counter. AppendBuffStateType and ReleaseBuffStateType
  // return its new value.
  int AppendBuffStateType(BuffStateType state) { return ++m_cur_buff_state_types[state]; }
  int ReleaseBuffStateType(BuffStateType state) { return CheckBuffState(state) ? --m_cur_buff_state_types[state] : 0; }
  bool CheckBuffState(BuffStateType state) const { return m_cur_buff_state_types[state] > 0; }

  // --- effects and sounds ---

  Template<SceneObject> PrefabEffectPreDestroy, PrefabEffectDestroy, PrefabEffectIdle, PrefabEffectIdle2;

  void PlayEffectIdle();
  void CloseEffectIdle();
  void PlayEffectDestroy();                  // does nothing while the effect of an earlier call is still shown
  void FloatUpHurt(float amount, bool big);  // shows damage as a rising number; `big` is for special skills
  void ClearFloatUpHurts();
  // Lets texts such as "HP+12" rise from the body, in large letters. Shows nothing if another large text has just
  // appeared at the same place.
  void FloatUpTips(const std::vector<std::string>& tips, const Color& color);
  Vec3 GetFloatUpPosition() const;

  // PlaySound ends the sound that an earlier call has started for this object. The sound of a building gets quieter
  // with the distance to the camera.
  void PlaySound(const SoundClip& clip, bool loop);
  void StopSound();

  // --- workers, visitors and taps ---

  float WorkTime = 0;  // seconds that a worker works here; if below 0, as long as the product takes to make
  std::vector<Ref<Avatar>> TempWorkerList;

  // An avatar comes to visit this object, for example to work in a building or to attack it, and leaves again.
  void CheckIn(Avatar& avatar);
  void CheckOut(Avatar& avatar);
  virtual void OnClick() { OnBehaviourOnClick(*this); }  // what a tap on the object does; some panels call it, too

 protected:
  // Creates an effect at `point` or, if that is null, at the middle of the building's lower edge. The position in the
  // effect's template is added to that.
  EffectBase* CreateEffectAt(const TemplateBase& effect, SceneObject* point = nullptr);

  void Created() override;
  void Start() override;
  void Destroyed() override {}
  void Clicked() override { OnClick(); }
  void AddToStage(Stage& stage) override;
  virtual void UpdateRepeat() {}  // called every m_update_inteval seconds while this component is active

  virtual void OnCheckInHome(Avatar& avatar) { StandIdle(avatar); }
  virtual void OnCheckOutHome(Avatar& avatar) { StandIdle(avatar); }
  virtual void OnCheckInBattle(Avatar&) {}
  virtual void OnCheckOutBattle(Avatar&) {}

  void InitialModel(const SceneObject* mesh, SceneObject* root);
  void AddMeshRender(Renderer& part);  // adds a part of the model to the list CurMeshRenders
  void DropLostMeshRenders();          // to be called after parts were destroyed: removes them from CurMeshRenders
  void ClearModels();                  // removes the models, but keeps other children of the model roots
  static void ScaleModelRoot(SceneObject& root, float scale);  // keeps the direction that the model faces
  void ClearTargetRefs() { ++m_removals; }                     // empties every TargetRef to this object
  void ResetBuffStates();

  float m_update_inteval = 0.3f;  // seconds between calls of UpdateRepeat, or 0 for none; set it before Start
  float m_base_pos_x = 0;         // distance from the object's origin to the middle of its body
  bool m_mesh_changed = false;    // whether the last UpdateMesh has built a new model
  const SceneObject* m_last_prefabmesh = nullptr;
  Ref<Component> m_cur_ui_obj;  // the panel that was opened for this object
  Template<SceneObject> PrefabHPBar;
  std::vector<Clip> AnimationClipList;  // added to the clips of a model that has no DefaultClip

  std::vector<Ref<SceneObject>> m_cur_mesh_obj_list;
  std::vector<Ref<Renderer>> m_base_mesh_obj_list;
  std::vector<Ref<ClipPlayer>> m_cur_animation_list;  // empty if MySkeleton plays the animations

 private:
  friend class TargetRef;
  struct BuffEntry {
    int ID;
    Ref<Buff> Instance;
  };

  static void StandIdle(Avatar& avatar);
  std::vector<SceneObject*> ModelRoots() const;
  void ApplyModelScale(SceneObject& root);
  void FindClipPlayer(SceneObject& model);
  void ReplayAnimation();
  float PlayOnModels();
  Clip FindClip(std::string_view anim_name) const;
  void MeasureBody();
  void FitCollider();
  float HeightOfHPBar() const;
  void StackFloatUpHurts();
  bool AcceptsBuff(const BuffData& data, TargetType target_type) const;
  void OnAccountEnableSound(bool enabled);

  int m_removals = 0;  // how often ClearTargetRefs was called; a TargetRef with an older number is empty
  float m_cur_hp = 0;
  float m_last_update_hp = 0;  // hit points at the last OnHPChanged or SetInitialHP
  float m_cur_anim_speed = 1;
  int m_outofcontrol_count = 0;
  bool m_is_visible = true;
  bool m_anim_flip = false, m_last_anim_flip = false;
  std::string m_cur_anim_name, m_last_anim_name;
  std::array<int, BuffStateType::NoStone + 1> m_cur_buff_state_types{};
  std::vector<BuffEntry> m_buff_list;

  Ref<UIHpBar> m_hp_bar;
  Ref<MeshColor> m_cur_mesh_color;
  Ref<BoxCollider> m_collider;
  Ref<EffectBase> m_effect_destroy;
  std::vector<Ref<EffectBase>> m_effect_idle_list, m_floatup_hurts;
  std::optional<SoundSource> m_audio_source;

  FIELDS(GameBehaviour, ProtoID, Team, BodyRect, AutoBounds, DeltaCollider, PrefabMesh, IsSkeletonAnim, RenderQueue,
         OrgScaleValue, OrgDirX, AnimationClipList, IdlePointName, Idle2PointName, ShootPointName, HitPointName,
         ShootDistance, ShootRangeMin, WorkTime, PrefabHPBar, HPBarHeight, PrefabEffectPreDestroy, PrefabEffectDestroy,
         PrefabEffectIdle, PrefabEffectIdle2)
  OPTIONAL_FIELDS(GameBehaviour, ModelRoot, ModelRootList, DestroyPoint, ShootPoint, HitPoint, IdlePoint, Idle2Point)
};

inline TargetRef::TargetRef(GameBehaviour* target) : m_target(target), m_removals(target ? target->m_removals : 0) {}

inline GameBehaviour* TargetRef::Get() const {
  GameBehaviour* target = m_target.Get();
  return target && target->m_removals == m_removals ? target : nullptr;
}
