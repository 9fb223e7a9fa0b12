#pragma once

#include <string>
#include <vector>

#include "app/Common.h"
#include "battle/UnitSeat.h"
#include "platform/base/DateTime.h"
#include "platform/base/Random.h"
#include "platform/ui/widgets/SoundPlayer.h"
#include "scene/GameBehaviour.h"
#include "scene/Ticker.h"
#include "scene/avatars/AvatarSkills.h"
#include "scene/avatars/StateMachine.h"

class AvatarAIFighter;
class AvatarAIWorker;
class AvatarInst;
class AvatarTalk;
class Building;
class Equip;
class EquipInst;
class Horse;
struct ActionType;
struct EquipType;

ENUM(MoveDirection, None = 0, Left = 1, Right = 2)  // bits

// A figure such as a hero, a warrior or a villager, or a copy of one on a panel. Its grade, horse and other data are in
// a record, the AvatarInst.
class Avatar : public GameBehaviour {
 public:
  ENUM(AnimState, None, Carry)
  ENUM(DeathStep, None, PlayAnim, FadeOut, Destroy)
  ENUM(AvatarLiveState, None = 0, NormalState = 1, HiddenState = 2, OutofControlState = 3, ThiefState = 4,
       RageState = 5, RunAway = 8, DeadState = 9)
  struct MovePosition {
    Vec3 Pos;
    Ref<GameBehaviour> Target = nullptr;  // the object that the avatar visits when it arrives; may be null
  };

  static inline Event<Avatar&> OnAvatarSpawn;
  // Raised when the avatar leaves the field, even if it has not died. Raised only once, unless the avatar begins a new
  // life (ResetState) after that.
  static inline Event<Avatar&> OnAvatarDeath;
  static inline Event<Avatar&> OnAvatarAttribChange;
  static inline Event<Avatar&, float /*damage*/, GameBehaviour* /*attacker*/, bool /*is_reflect*/> OnAvatarTakeDamage;
  Event<Avatar&> OnTheAvatarDeath;
  Event<Avatar&, float /*damage*/, GameBehaviour* /*attacker*/, bool /*is_reflect*/> OnTheAvatarTakeDamage;
  Event<Avatar&> OnAvatarStartMove, OnAvatarStopMove;
  Event<Avatar&, Equip&> OnAvatarAttachEquip;
  Event<Avatar&, bool /*full*/> OnAvatarChangeNu;
  Event<Avatar&, bool /*to_rage*/> OnAvatarChangeRageState;
  Event<Avatar&, AvatarLiveState /*last*/, AvatarLiveState /*now*/> OnAvatarChangeLiveState;

  // Only used to choose lanes in battle. Tests assign a fixed seed.
  static inline Random LaneRandom{Random::Shared().Next(0, 1'000'000'000)};

  // --- identity and state (Avatar.cpp) ---

  bool IsBoss = false;        // treated as a boss, even if its table row has another type
  bool AddToManager = false;  // whether the object returns to its pool when the avatar leaves the field
  bool IsTempLife = false;
  bool CanBeLeader = true;
  DateTime CreateTime;  // when the record was created
  Ref<Building> MyBuilding;

  void Create(int inst_id, Common::GameState mode, bool for_disp);  // assigns the record and builds the model
  void ResetState(int team, bool has_ai, const Vec3& start_pos);    // begins a new life, with full HP
  void SetDispMode(Common::GameState mode) { m_disp_mode = mode; }
  void SetLifeTime(float seconds) { m_life_time = seconds; }  // how long it lives in battle; 0 for no limit
  float LifeTime() const { return m_life_time; }

  const AvatarData* MyData() const { return m_local_data; }
  AvatarInst* MyInst() const;  // null if the record was removed
  AvatarType MyAvatarType() const final { return IsBoss ? AvatarType(AvatarType::Boss) : m_type; }
  HeroType MyHeroType() const { return m_local_data ? m_local_data->MyHeroType() : HeroType(); }
  Avatar* AsAvatar() final { return this; }

  ActionStateMachine CurActStateMachine{*this};
  LiveStateMachine CurLiveStateMachine{*this};
  AvatarLiveState CurLiveState() const { return m_cur_live_state; }
  bool IsDead() const { return m_cur_live_state == AvatarLiveState::DeadState; }
  bool CanExcuteActionState() const { return !IsDead() && !CurLiveStateMachine.IsIn(OutofControlState); }
  void SaveLiveState(const State& state);
  // Writes an action of this avatar into the combat log. Does nothing outside of battles.
  void LogAction(ActionType act_type, int target_id, const Vec3& pos) const;
  float CurIdlingTime = 0;
  // The animation of an avatar that a BuffHardNoAnim keeps from acting; may be empty. If TempActionFlip is true, the
  // avatar also turns its back on the enemy.
  std::string TempActionName;
  bool TempActionFlip = false;

  void SetAIFighter(bool enable);
  AvatarAIFighter* CurAIFighter() const { return m_cur_ai_fighter.Get(); }
  bool IsFightingByItself() const;  // whether it has an enabled fighter AI
  AvatarAIWorker* CurAIWorker();    // created on first use; null on panels, or if the template has no worker AI

  // --- values (AvatarValues.cpp) ---

  // The avatar's values from its record and its equipment. Buffs do not change MoveSpeed itself, but its copy
  // CurMoveSpeed. MaxMP is such a copy of MP.
  float Physx = 0, Strength = 0, Intel = 0, Agile = 0;
  float HP = 150, HPRecover = 0, MP = 0, MPRecover = 0, MaxMP = 0, MaxFood = 0, FoodRecover = 0;
  float MoveSpeed = 150;
  float AttSpeed = 150;  // attacks per minute
  float AttPhysx = 0, AttMagic = 0, DefPhysx = 0, DefMagic = 0;
  float DeDef = 0;  // subtracted from the defence of its targets
  float CurHPRecover = 0, CurMPRecover = 0, CurFoodRecover = 0, CurMoveSpeed = 0, CurAttSpeed = 0, CurDeDef = 0;
  float SearchRange = 0;         // if above 0, the avatar stands guard until an enemy comes within this range
  float CurNu = 0, MaxNu = 100;  // fury, which grows in battle; at MaxNu the avatar can change into the rage state
  float RageTime = 0;

  void UpdateAtribValues();
  float CurMP() const { return m_cur_mp; }
  void SetCurMP(float value);
  bool UseMP(float mp);
  float CurFood() const { return m_cur_food; }
  void SetCurFood(float value);
  bool AddFood(float food);
  bool UseFood(float food);
  void AddNu(float nums);
  bool UseNu(float nums);
  bool TryChangeRageState(bool to_rage);

  bool NoBack() const { return (m_local_data && m_local_data->NoBack) || CheckBuffState(BuffStateType::NoBack); }
  bool NoDizzy() const { return (m_local_data && m_local_data->NoDizzy) || CheckBuffState(BuffStateType::NoDizzy); }
  bool NoStone() const { return (m_local_data && m_local_data->NoStone) || CheckBuffState(BuffStateType::NoStone); }
  bool IsFlying() const { return m_local_data && m_local_data->Flying; }
  bool CanHitAir() const;

  // --- walking (AvatarMovement.cpp) ---

  UnitSeat Seat;             // its place in a UnitList, such as the list of its team
  float DefaultY = 0;        // height of its lane on the strip
  float GoalDrawOffset = 0;  // the value that DrawOffset.x gradually moves to
  std::vector<MovePosition> MoveTarPosQueue;
  Ref<GameBehaviour> CurMoveToTarget;
  bool CurIsWalking = false;  // false until the avatar has turned towards the next point of its path

  Vec3 CurPos() const final { return m_cur_pos; }
  Rect MyRect() const final;
  const Vec3& StartPosition() const { return m_start_pos; }
  virtual void SetStartPosition(const Vec3& pos) { m_start_pos = pos; }
  // In the village and in battles, SetPosition usually computes z itself, so that figures in front cover those behind.
  // Despite its name, SetPositionNoZ uses the given z.
  virtual void SetPosition(const Vec3& pos);
  void SetPositionNoZ(float x, float y, float z);

  // How to walk to an object.
  struct Approach {
    bool ToMiddle = false;  // to the middle of the object, not to its edge
    bool Directly = false;  // in battle: does not return to its lane first
  };

  void MoveToPos(const Vec3& pos, GameBehaviour* target = nullptr);  // appends a point to the path
  void MoveToPosContinuous(const Vec3& pos);                         // replaces the path by this point
  // Walks to the target. On arrival, DoCheckIn decides what the avatar does there, such as work or attack.
  void MoveToTarget(GameBehaviour* target) { MoveToTarget(target, {}); }
  void MoveToTarget(GameBehaviour* target, const Approach& approach);
  // Walks to the point of its own lane that is next to the target. With `checkin`, calls DoCheckIn on arrival.
  void MoveToTargetPos(GameBehaviour* target, bool checkin);
  // Puts the avatar at the target at once, without walking. DoCheckIn then decides what it does there.
  void MoveToTargetImmediatly(GameBehaviour& target, const Vec3& delta_pos);
  void MoveForward();  // marches towards the enemy
  void MoveBackward();
  void CancelWalk(bool to_idle);      // forgets the path, and stops in the next frame, or at once if to_idle is true
  void StopWalk(bool arrive_target);  // stands still; arrive_target: the next point of the path counts as reached
  // Lets a hero walk while the player presses a direction. If he is still attacking, he walks after the attack.
  void ChangeMoveState(bool press, MoveDirection direction);
  void ObeyPressedKeys();
  void PressMove(bool isPressed, MoveDirection dir);  // lets a hero walk until the player releases the button
  int CurMovePressState() const { return m_pressed_directions; }
  void UpdateWalkActionState(float seconds);
  void CheckWalkFace();
  // The avatar has arrived at the target, or leaves it. After its arrival at a building, it may begin to work there, or
  // to attack the building.
  void DoCheckIn(GameBehaviour& target);
  void DoCheckOut(GameBehaviour& target);

  // --- skills (AvatarCasting.cpp) ---

  SkillList CurUsingSkillList;  // the normal attacks and special skills that the avatar is carrying out
  // Whether none of the avatar's skills deals damage. Not computed for heroes who stand outside the screen during a
  // battle and only cast skills: for them, it is always false.
  bool NoDamageSkill = false;
  // Seconds since the last attack. A hero's special skills do not count as attacks.
  float CurAutoTickTime = LongAgo;

  FightSkill* CurNormalSkill() const;
  const SkillList& CurSkillList() const;
  const SkillList& GetLeaderSkillList(bool rage_mode) const {
    return (rage_mode ? m_skills.Rage : m_skills.Calm).Leader;
  }
  const SkillList& InternalSkillList() const { return m_skills.Internal; }
  int NextAutoSkillIdx() const;
  void UseInternalSkills();
  void StopCurSkills(bool include_internal);
  void ClearAllBullets();
  void BoostSkillChance(bool boost, float plus_rate);

  bool IsAttackDue() const;  // always false in a replay, where attacks come from the combat log
  void TryAutoAttack(bool only_normal);
  bool AutoUseSkill();
  bool CastNormalSkill();
  // Casts the skill, or queues it if it has to wait for another one. With only_disp, the skill hits nothing.
  bool CastSkill(int skill_id, float tar_posx, bool only_disp);
  bool CastSkillByReplay(int skill_id, GameBehaviour* target);
  // Ends the skill in use, if there is one, to make way for a new skill. Returns false if the skill in use has to go
  // on. Sets `in_a_row` if both are the same skill.
  bool TryCoverCurUsingSkill(const FightSkill& skill, bool& in_a_row);
  void OnSkillUse(FightSkill& skill, bool in_a_row);
  void OnSkillUseFinished(FightSkill& skill, bool another_follows);

  // --- damage and death (AvatarDeath.cpp) ---

  bool NoBackToDie = false;  // for warriors: disappears at once when it dies, without falling down
  double LastDeathTimeOA = 0;

  void TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect) override;
  void ToDie(GameBehaviour* killer) override;
  void PlayDeathEffect();
  void RemoveAvatar(bool delay_remove);
  void AppendOutOfControl() override;
  void ReleaseOutOfControl() override;

  // --- the avatar's model, and taps on it (mostly in AvatarLook.cpp) ---

  SoundClip AudioOnClick, AudioOnSpawn, AudioOnDeath, AudioOnInvite;
  AnimState CurAnimState;
  Ref<SceneObject> NeckPoint, HeadPoint, WeaponPoint, ToolPoint, EyePoint, CarryPoint;

  float PlayAnimation(std::string_view anim_name, bool flip = false) override;
  void ChangeAnimSpeed(float speed) override;
  void FaceTo(bool face_left) override;
  void SetEnable(bool enable) { Object().Show(enable); }
  float TopOfHead() const;  // height above the avatar's origin; if he rides, this includes the height of the horse
  void SetModelVisible(bool visible);
  void ChangeMeshRenderQueue(int plus_queue);

  void OnClick() override;
  void CloseUI();
  AvatarTalk* CurAvatarTalk();  // the speech bubble, created on first use; null if the avatar's template has none
  // Unless the avatar is a figure on a panel, the camera moves to it. After `duration` seconds, the camera moves to
  // last_place (may be null).
  void PlayAndTalk(bool cheer, const std::string& words, float duration, GameBehaviour* last_place);
  void StartCheering(float duration);

  // --- horse and equipment (AvatarOutfit.cpp) ---

  Horse* CurHorse() const { return m_cur_horse.Get(); }
  void UpdateHorse(int horse_id);  // does nothing for an unknown ID
  void ClearHorse();
  const std::vector<Ref<Equip>>& CurEquipList() const { return m_cur_equip_list; }
  Equip* GetEquipByType(EquipType etype) const;
  Equip* AttachEquipByPrefab(const SceneObject* prefab, EquipType etype, int inst_id = 0);
  void RemoveEquip(EquipType etype);
  void ClearEquips();
  void UpdateProductTool(int product_id);

 protected:
  void Created() override;
  void Step(float seconds) override;

 private:
  // Three values of an avatar's record. If one of them has changed, UpdateProtoDatas updates the avatar's equipment,
  // appearance and other values.
  struct Growth {
    int ProtoID = 0, Grade = 0, Level = 0;
    bool operator==(const Growth&) const = default;
  };
  // ResetState creates the avatar's skills again if any of these values has changed.
  struct SkillSource {
    int InstID = 0, Team = AttackingTeam;
    std::vector<int> SkillIDs;
  };

  struct QueuedCast {
    int SkillID = 0;
    float PosX = 0;  // target position, for skills that are aimed at a place
  };

  static constexpr float LongAgo = 100000;  // in seconds

  void ListenToRecords();
  void SetRow(int proto_id);
  void ResetFromLastLife();
  Vec3 EnterBattle(Vec3 start_pos);
  float ChooseLane();
  void UpdateProtoDatas();
  void Tick(float seconds);
  void UpdateDrawOffset(float seconds);
  void UpdateWalkAnimation(float seconds);

  void AddEquipValues(const EquipInst& piece);
  void Recover(float seconds);
  void AddRaceBuff();

  void ClearPath();
  void LetAttackFinish();
  void WalkBy(float distance);
  void ContinuePath();
  bool CheckCanMove(const Vec2& target) const;
  void ReturnToLane();
  static float BeyondStripEnd(float direction);
  const Building* FindRoadBlock() const;
  bool IsGuardingLanding() const;
  float GoalX() const;
  void CheckOutUnlessAt(const GameBehaviour* target);

  void UpdateSkills();
  void BuildSkills(const AvatarInst& inst);
  FightSkill* InitialSkillObject(int skill_id);
  void AddSkillAndLog(int skill_id, std::string_view success_text, std::string_view error_text);
  void RemoveSkillByID(int skill_id);
  // Whether the avatar is in a rage. If it is stunned during its rage, for example, this stays true, although
  // CurLiveStateMachine is then in OutofControlState, and no longer in RageState.
  bool IsInRage() const { return m_cur_rage_state; }
  bool IsReady(const FightSkill& skill) const;
  bool MayCast() const;
  void ExecuteQueuedCast();
  bool ExecuteCast(const QueuedCast& cast, FightSkill& skill, bool only_disp);
  bool IsNormalAttack(const FightSkill& skill) const;
  bool HasCooledDown(const FightSkill& skill) const;
  bool CanStartNow(const FightSkill& skill) const;
  bool CanCoverCurUsingSkill(const FightSkill& skill) const;
  void UseNextHeroSkill();
  GameBehaviour* FindFriendToHelp() const;
  FightSkill* FindAvailableSkillByID(int skill_id) const;
  GameBehaviour* FindTargetFor(const FightSkill& skill) const;

  float DamageAfterDefence(float damage, int att_type, const GameBehaviour* attacker) const;
  void ReactToHit(const FightSkill* att_skill);
  void EndRage();
  void ThrowBackAndFade();
  void DisappearOnceFallen();
  void Disappear();

  void BuildBody(const SceneObject* mesh, bool calc_bounds);
  void FindPoints();
  void ClearMesh() override;
  void UpdateMeshColor() override;
  std::string AnimationNameFor(std::string_view anim_name) const;

  void AddPart(Renderer& part);
  void PlaceBody();
  void AttachHorseModel();
  void AttachEquipModel(Equip& equip);
  void ReplaceBodyParts(Equip& equip);
  SceneObject* AttachPointFor(EquipType etype) const;
  void UpdateModelsByGrowth();
  void AttachGradeEquip(int equip_id);
  void ApplyGradeTexture(const std::string& name);

  // These fields are read very often. They are together so that they share cache lines.
  Ticker m_ticker;
  Vec3 m_cur_pos;
  AvatarType m_type;
  AvatarLiveState m_cur_live_state;
  std::vector<QueuedCast> m_queued_casts;
  const AvatarData* m_local_data = nullptr;

  Common::GameState m_disp_mode;
  Growth m_growth;  // the avatar's table row, grade and level at the last UpdateProtoDatas
  float m_life_time = 0;
  Vec3 m_last_drawn_pos;
  float m_cur_mp = 0, m_cur_food = 0;
  bool m_cur_rage_state = false;
  DeathStep m_cur_death_step;
  TimedCall m_removal, m_cheering;

  Vec3 m_start_pos;
  int m_pressed_directions = 0;  // bits of MoveDirection
  Ref<GameBehaviour> m_cur_checkin_target;

  AvatarSkills m_skills;
  SkillSource m_skill_source;
  Ref<FightSkill> m_newest_skill;  // the newest of CurUsingSkillList
  int m_last_use_skill_idx = -1;

  Ref<AvatarAIFighter> m_cur_ai_fighter;
  Ref<AvatarAIWorker> m_cur_ai_worker;
  Ref<AvatarTalk> m_cur_talk;
  Ref<Horse> m_cur_horse;
  std::vector<Ref<Equip>> m_cur_equip_list;
  bool m_model_visible = true;
  std::vector<Ref<Renderer>> m_hidden_parts;  // the parts that SetModelVisible has hidden

  // Set on the template
  Template<SceneObject> PrefabAIWorker, PrefabAIFighter, PrefabTalk;
  float FlyingHeight = 0;
  int m_has_soul = 0;
  std::string NeckPointName, HeadPointName, WeaponPointName, ToolPointName, EyePointName, CarryPointName;
  std::vector<std::string> UpgradeTextureList;

  FIELDS(Avatar, PrefabAIWorker, PrefabAIFighter, PrefabTalk, FlyingHeight, NoBackToDie, m_has_soul, AudioOnClick,
         AudioOnSpawn, AudioOnDeath, AudioOnInvite, NeckPointName, HeadPointName, WeaponPointName, ToolPointName,
         EyePointName, CarryPointName, UpgradeTextureList)
};
