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

// Which way along the strip a team advances: the defending team to the left, all others to the right.
constexpr float Forward(int team) { return team == DefendingTeam ? -1.0f : 1.0f; }

// Whom somebody is after. Empty once that one has been taken off the field, also when its body lies on or lives again.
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

// Base of all that lives and stands in the world: avatars, horses, buildings, projectiles, decorations. It has a model,
// a body, a side, hit points and buffs. Those who override a hook call the base's first.
class GameBehaviour : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Event<GameBehaviour&> OnBehaviourOnClick;
  Event<GameBehaviour&> OnHPChanged;

  int GameBehaviorID = 0;    // one of its own in each run
  int ProtoID = 0;           // of its row
  int InstID = 0;            // of the record that it shows
  int Team = AttackingTeam;  // or DefendingTeam, VillageTeam, Raid::Team
  bool OnlyForDisp = false;  // a copy on a panel

  virtual AvatarType MyAvatarType() const { return AvatarType::None; }
  bool IsBuilding() const { return MyAvatarType() == AvatarType::Building; }
  bool IsHero() const { return MyAvatarType() == AvatarType::Hero; }
  virtual Avatar* AsAvatar() { return nullptr; }
  const Avatar* AsAvatar() const { return const_cast<GameBehaviour*>(this)->AsAvatar(); }
  int TargetTeam() const;  // the side that it fights

  // --- places, in the measure of the world's avatar root ---

  static SceneObject* AvatarRoot();  // null without a world
  Vec2 BodyRect;                     // width and height
  virtual Vec3 CurPos() const { return Object().Position + Vec3{m_base_pos_x, 0, 0}; }
  virtual Rect MyRect() const { return {Object().Position.x, Object().Position.y, BodyRect.x, BodyRect.y}; }
  Vec3 CurEdgeFrontPos() const { return CurPos() + Vec3{Forward(Team) * BodyRect.x / 2, 0, 0}; }
  float FarFromHere(const Vec3& position) const;  // along the strip, from the nearer edge of the body; 0 inside it
  Vec3 CurWorldPos() const;

  // So far from its place it is drawn, so that in a crowd each is seen. What is to be seen on it goes there, too.
  Vec2 DrawOffset;
  Vec3 DrawnPos() const { return CurPos() + Vec3{DrawOffset.x, DrawOffset.y, 0}; }
  Vec3 HitPosInWorld() const;

  // --- the model ---

  Template<SceneObject> PrefabMesh;
  Ref<SceneObject> ModelRoot;
  std::vector<Ref<SceneObject>> ModelRootList;  // in its place: each gets a copy of the model
  bool AutoBounds = true;                       // BodyRect is measured from the model
  bool IsSkeletonAnim = false;                  // the model plays by the rules of AvatarSkeletonController
  int RenderQueue = 0;                          // added to that of all parts
  Vec2 DeltaCollider;
  std::string IdlePointName, Idle2PointName, ShootPointName, HitPointName;
  Ref<SceneObject> IdlePoint, Idle2Point, ShootPoint, HitPoint, DestroyPoint;
  Ref<AvatarSkeletonController> MySkeleton;
  bool CurFaceToLeft = false;
  float OrgScaleValue = 1;
  float OrgDirX = 1;  // -1 for a model that is drawn facing left

  // Builds the model, unless it is that of the last call: UpdateMesh(PrefabMesh.Original(), true).
  virtual void UpdateMesh(const SceneObject* mesh, bool calc_bounds);
  virtual void ClearMesh();
  virtual void UpdateMeshColor();  // hands the model's parts to its MeshColor
  void InitialModelPositionAndCollision();
  SceneObject* GetModelRoot() const;
  SceneObject* FindPointByName(std::string_view name) const;
  SceneObject* CurBaseMeshObj() const {
    return m_cur_mesh_obj_list.empty() ? nullptr : m_cur_mesh_obj_list.back().Get();
  }
  const std::vector<Ref<SceneObject>>& CurMeshObjList() const { return m_cur_mesh_obj_list; }
  const std::vector<Ref<Renderer>>& CurMeshRenders() const { return m_base_mesh_obj_list; }
  MeshColor* CurMeshColor() const { return m_cur_mesh_color.Get(); }  // at home and in battle
  BoxCollider* CurBoxCollider() const { return m_collider.Get(); }
  void SetVisible(bool visible);
  virtual void FaceTo(bool face_left);

  // Gives the clip's length; 0 when nothing was started.
  virtual float PlayAnimation(std::string_view anim_name, bool flip = false);
  void RevertLastAnimation();
  virtual void ChangeAnimSpeed(float speed);
  float CurAnimSpeed() const { return m_cur_anim_speed; }
  const std::string& CurAnimName() const { return m_cur_anim_name; }
  const std::string& LastAnimName() const { return m_last_anim_name; }
  void SetCurAnimName(std::string_view name) { m_cur_anim_name = name; }
  bool IsAnimationPlaying(std::string_view anim_name = "") const;  // any for ""
  bool HasAnimationClip(std::string_view anim_name) const;
  bool IsAnimClipLooping(std::string_view anim_name) const;

  // --- fighting ---

  float MaxHP = 0;
  float CurAttPhysx = 0, CurAttMagic = 0, CurDefPhysx = 0, CurDefMagic = 0;
  float ShootDistance = 100, ShootRangeMin = 0;
  float CurDistToTarget = 0;  // kept by the battle
  int TrySkillCount = 0;      // kept by its skills
  TargetRef CurTarget;
  std::vector<Ref<Avatar>> AttakerList;  // those who have walked up to attack it

  float CurHP() const { return m_cur_hp; }
  void SetCurHP(float value);      // within 0 and MaxHP
  void SetInitialHP(float value);  // for the beginning of a life: nobody is told
  float CurAttack() const { return CurAttPhysx > 0 ? CurAttPhysx : CurAttMagic; }
  bool LongShot() const;
  virtual void TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect);
  void Heal(float hp) { SetCurHP(m_cur_hp + hp); }
  virtual void ToDie(GameBehaviour* killer);

  float HPBarHeight = 0;  // 0: above the body
  virtual void InitialHPBar();
  void UpdateHPBar();
  UIHpBar* CurHPBar() const { return m_hp_bar.Get(); }

  // --- buffs ---

  int TotalBuffCount = 0;  // kept by the buffs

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
  // Both give how many causes the state has now.
  int AppendBuffStateType(BuffStateType state) { return ++m_cur_buff_state_types[state]; }
  int ReleaseBuffStateType(BuffStateType state) { return CheckBuffState(state) ? --m_cur_buff_state_types[state] : 0; }
  bool CheckBuffState(BuffStateType state) const { return m_cur_buff_state_types[state] > 0; }

  // --- effects and sounds ---

  Template<SceneObject> PrefabEffectPreDestroy, PrefabEffectDestroy, PrefabEffectIdle, PrefabEffectIdle2;

  void PlayEffectIdle();
  void CloseEffectIdle();
  void PlayEffectDestroy();  // once
  void FloatUpHurt(float amount, bool big);
  void ClearFloatUpHurts();
  void FloatUpTips(const std::vector<std::string>& tips, const Color& color);  // all or, in a crowd, none
  Vec3 GetFloatUpPosition() const;

  // One sound at a time. That of a building comes from its place.
  void PlaySound(const SoundClip& clip, bool loop);
  void StopSound();

  // --- visits and touches ---

  float WorkTime = 0;  // of one round of work here
  std::vector<Ref<Avatar>> TempWorkerList;

  void CheckIn(Avatar& avatar);
  void CheckOut(Avatar& avatar);
  virtual void OnClick() { OnBehaviourOnClick(*this); }  // a tap on its collider comes here

 protected:
  // At that point, or else in the middle of its foot.
  EffectBase* CreateEffectAt(const TemplateBase& effect, SceneObject* point = nullptr);

  void Created() override;
  void Start() override;
  void Destroyed() override {}
  void Clicked() override { OnClick(); }
  void AddToStage(Stage& stage) override;
  virtual void UpdateRepeat() {}

  virtual void OnCheckInHome(Avatar& avatar) { LetIdleAtHome(avatar); }
  virtual void OnCheckOutHome(Avatar& avatar) { LetIdleAtHome(avatar); }
  virtual void OnCheckInBattle(Avatar&) {}
  virtual void OnCheckOutBattle(Avatar&) {}

  void InitialModel(const SceneObject* mesh, SceneObject* root);
  void AddMeshRender(Renderer& part);  // it counts among the object's own from now on
  void DropLostMeshRenders();
  void ClearModels();                                          // but not what else hangs on the roots
  static void ScaleModelRoot(SceneObject& root, float scale);  // it keeps its facing
  void LeaveTargets() { ++m_removals; }                        // every TargetRef to it is empty from now on
  void ResetBuffStates();

  float m_update_inteval = 0.3f;  // between two UpdateRepeat; none come with 0. To be set before the start.
  float m_base_pos_x = 0;         // from the object's origin to the middle of its body
  bool m_mesh_changed = false;    // by the last UpdateMesh
  const SceneObject* m_last_prefabmesh = nullptr;
  Ref<Component> m_cur_ui_obj;  // the panel that is open for it
  Template<SceneObject> PrefabHPBar;
  std::vector<Clip> AnimationClipList;  // for a model that brings none

  std::vector<Ref<SceneObject>> m_cur_mesh_obj_list;
  std::vector<Ref<Renderer>> m_base_mesh_obj_list;
  std::vector<Ref<ClipPlayer>> m_cur_animation_list;  // of models that are not skeletal

 private:
  friend class TargetRef;
  struct HeldBuff {
    int ID;
    Ref<Buff> What;
  };

  static void LetIdleAtHome(Avatar& avatar);
  std::vector<SceneObject*> ModelRoots() const;
  void TakeModelScale(SceneObject& root);
  void TakeClips(SceneObject& model);
  void ReplayAnimation();
  float PlayOnModels();
  Clip FindClip(std::string_view anim_name) const;
  void MeasureBody();
  void FitCollider();
  float HeightOfHPBar() const;
  bool AcceptsBuff(const BuffData& data, TargetType target_type) const;
  void OnAccountEnableSound(bool enabled);

  int m_removals = 0;
  float m_cur_hp = 0;
  float m_last_update_hp = 0;  // what was last told
  float m_cur_anim_speed = 1;
  int m_outofcontrol_count = 0;
  bool m_is_visible = true;
  bool m_anim_flip = false, m_last_anim_flip = false;
  std::string m_cur_anim_name, m_last_anim_name;
  std::array<int, BuffStateType::NoStone + 1> m_cur_buff_state_types{};
  std::vector<HeldBuff> m_buff_list;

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
