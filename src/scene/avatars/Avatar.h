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

// Every living figure: heroes, warriors, enemies, villagers, and their copies on panels. It shows one record, walks the
// strip, fights with its skills and dies. AvatarManager makes it; an AI, the player or a building tells it what to do.
class Avatar : public GameBehaviour {
 public:
  ENUM(AnimState, None, Carry)
  ENUM(DeathStep, None, PlayAnim, FadeOut, Destroy)
  ENUM(AvatarLiveState, None = 0, NormalState = 1, HiddenState = 2, OutofControlState = 3, ThiefState = 4,
       RageState = 5, RunAway = 8, DeadState = 9)
  struct MovePosition {
    Vec3 Pos;
    Ref<GameBehaviour> Target = nullptr;  // to check in at, when the walk ends there
  };

  static inline Event<Avatar&> OnAvatarSpawn;
  static inline Event<Avatar&> OnAvatarDeath;  // it is taken off the field: once in a life
  static inline Event<Avatar&> OnAvatarAttribChange;
  static inline Event<Avatar&, float /*damage*/, GameBehaviour* /*attacker*/, bool /*is_reflect*/> OnAvatarTakeDamage;
  Event<Avatar&> OnTheAvatarDeath;
  Event<Avatar&, float /*damage*/, GameBehaviour* /*attacker*/, bool /*is_reflect*/> OnTheAvatarTakeDamage;
  Event<Avatar&> OnAvatarStartMove, OnAvatarStopMove;
  Event<Avatar&, Equip&> OnAvatarAttachEquip;
  Event<Avatar&, bool /*full*/> OnAvatarChangeNu;
  Event<Avatar&, bool /*to_rage*/> OnAvatarChangeRageState;
  Event<Avatar&, AvatarLiveState /*last*/, AvatarLiveState /*now*/> OnAvatarChangeLiveState;

  // Draws the lanes in battle, and nothing else. Assigning it fixes them.
  static inline Random LaneRandom{Random::Shared().Next(0, 1'000'000'000)};

  // --- who it is (Avatar.cpp) ---

  bool IsBoss = false;        // whatever its row says
  bool AddToManager = false;  // it belongs to the pool
  bool IsTempLife = false;
  bool CanBeLeader = true;
  DateTime CreateTime;  // of its record
  Ref<Building> MyBuilding;

  void Create(int inst_id, Common::GameState mode, bool for_disp);  // binds it to its record
  void ResetState(int team, bool has_ai, const Vec3& start_pos);    // begins a life
  void SetDispMode(Common::GameState mode) { m_disp_mode = mode; }
  void SetLifeTime(float seconds) { m_life_time = seconds; }  // in battle; 0 for no end
  float LifeTime() const { return m_life_time; }

  const AvatarData* MyData() const { return m_local_data; }
  AvatarInst* MyInst() const;  // null once it is gone
  AvatarType MyAvatarType() const final { return IsBoss ? AvatarType(AvatarType::Boss) : m_type; }
  HeroType MyHeroType() const { return m_local_data ? m_local_data->MyHeroType() : HeroType(); }
  Avatar* AsAvatar() final { return this; }

  ActionStateMachine CurActStateMachine{*this};
  LiveStateMachine CurLiveStateMachine{*this};
  AvatarLiveState CurLiveState() const { return m_cur_live_state; }
  bool IsDead() const { return m_cur_live_state == AvatarLiveState::DeadState; }
  bool CanExcuteActionState() const { return !IsDead() && !CurLiveStateMachine.IsIn(OutofControlState); }
  void SaveLiveState(const State& state);
  void LogAction(ActionType act_type, int target_id, const Vec3& pos) const;  // in battle
  float CurIdlingTime = 0;
  std::string TempActionName;  // what HardNoAnimState plays
  bool TempActionFlip = false;

  void SetAIFighter(bool enable);
  AvatarAIFighter* CurAIFighter() const { return m_cur_ai_fighter.Get(); }
  bool IsFightingByItself() const;  // its fighter AI is there and enabled
  AvatarAIWorker* CurAIWorker();    // made when it is first asked for; null for one who has none

  // --- its values (AvatarValues.cpp) ---

  // Of its record and equipment. Buffs change those that begin with Cur.
  float Physx = 0, Strength = 0, Intel = 0, Agile = 0;
  float HP = 150, HPRecover = 0, MP = 0, MPRecover = 0, MaxMP = 0, MaxFood = 0, FoodRecover = 0;
  float MoveSpeed = 150, AttSpeed = 150;  // attacks a minute
  float AttPhysx = 0, AttMagic = 0, DefPhysx = 0, DefMagic = 0;
  float DeDef = 0;  // of the defence of those it hits
  float CurHPRecover = 0, CurMPRecover = 0, CurFoodRecover = 0, CurMoveSpeed = 0, CurAttSpeed = 0, CurDeDef = 0;
  float SearchRange = 0;         // above 0 it stands guard until an enemy comes that near
  float CurNu = 0, MaxNu = 100;  // towards its rage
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

  UnitSeat Seat;             // in its team's list, in battle
  float DefaultY = 0;        // its lane
  float GoalDrawOffset = 0;  // where DrawOffset goes, in x
  std::vector<MovePosition> MoveTarPosQueue;
  Ref<GameBehaviour> CurMoveToTarget;
  bool CurIsWalking = false;  // between two points

  Vec3 CurPos() const final { return m_cur_pos; }
  Rect MyRect() const final;
  const Vec3& StartPosition() const { return m_start_pos; }
  virtual void SetStartPosition(const Vec3& pos) { m_start_pos = pos; }
  virtual void SetPosition(const Vec3& pos);  // on the strip its depth follows from its height
  void SetPositionNoZ(float x, float y, float z);

  void MoveToPos(const Vec3& pos, GameBehaviour* target = nullptr);  // after the points that it has
  void MoveToPosContinuous(const Vec3& pos);                         // in their place
  void MoveToTarget(GameBehaviour* target, const Vec3& delta_pos, bool center, bool checkin, bool directly);
  void MoveToTargetPos(GameBehaviour* target, bool checkin);
  void MoveToTargetImmediatly(GameBehaviour* target, const Vec3& delta_pos, bool in_door, bool checkin);
  void MoveForward();  // towards the enemy
  void MoveBackward();
  void CancelWalk(bool to_idle);
  void StopWalk(bool arrive_target);
  void ChangeMoveState(bool press, MoveDirection state);  // the keys of a hero
  void PressMove(bool isPressed, MoveDirection dir);
  int CurMovePressState() const { return m_cur_press_state; }
  void UpdateWalkActionState(float seconds);
  void CheckWalkFace();
  void DoCheckIn(GameBehaviour& target);
  void DoCheckOut(GameBehaviour& target);

  // --- skills (AvatarCasting.cpp) ---

  SkillList CurUsingSkillList;      // attacks and external skills that are under way
  bool NoDamageSkill = false;       // none of its skills hurts
  float CurAutoTickTime = LongAgo;  // since its last attack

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

  bool IsAttackDue() const;  // never in a replay, where the log strikes
  void TryAutoAttack(bool only_normal);
  bool AutoUseSkill();
  bool CastNormalSkill();
  // In battle also when its turn comes after the skill that is under way.
  bool CastSkill(int skill_id, float tar_posx, bool only_disp);
  bool CastSkillByReplay(int skill_id, GameBehaviour* target);
  // Ends the skill under way where the new one may take its place. inrow: it is the same again.
  bool TryCoverCurUsingSkill(const FightSkill& skill, bool& inrow);
  void OnSkillUse(FightSkill& skill, bool inrow);
  void OnSkillUseFinished(FightSkill& skill, bool inrow);

  // --- damage and death (AvatarDeath.cpp) ---

  bool NoBackToDie = false;  // it is gone at once, without falling
  double LastDeathTimeOA = 0;

  void TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect) override;
  void ToDie(GameBehaviour* killer) override;
  void PlayDeathEffect();
  void RemoveAvatar(bool delay_remove);
  void AppendOutOfControl() override;
  void ReleaseOutOfControl() override;

  // --- how it looks (AvatarLook.cpp) ---

  SoundClip AudioOnClick, AudioOnSpawn, AudioOnDeath, AudioOnInvite;
  AnimState CurAnimState;
  Ref<SceneObject> NeckPoint, HeadPoint, WeaponPoint, ToolPoint, EyePoint, CarryPoint;

  float PlayAnimation(std::string_view anim_name, bool flip = false) override;
  void ChangeAnimSpeed(float speed) override;
  void FaceTo(bool face_left) override;
  void SetEnable(bool enable) { Object().Show(enable); }
  float TopOfHead() const;  // above its feet, or those of its horse
  void SetModelVisible(bool visible);
  void ChangeMeshRenderQueue(int plus_queue);

  void OnClick() override;
  void CloseUI();
  AvatarTalk* CurAvatarTalk();  // its bubble, made when it is first asked for; null for one who has none
  // The camera comes to it, and goes on to the last place afterwards.
  void PlayAndTalk(bool cheer, const std::string& words, float duration, GameBehaviour* last_place);
  void StartCheering(float duration);

  // --- horse and equipment (AvatarOutfit.cpp) ---

  Horse* CurHorse() const { return m_cur_horse.Get(); }
  void UpdateHorse(int horse_id);  // an unknown id changes nothing
  void ClearHorse();
  const std::vector<Ref<Equip>>& CurEquipList() const { return m_cur_equip_list; }
  Equip* GetEquipByType(EquipType etype) const;
  Equip* AttachEquipByPrefab(const SceneObject* prefab, int inst_id, EquipType etype);
  void RemoveEquip(EquipType etype);
  void ClearEquips();
  void UpdateProductTool(int product_id);

 protected:
  void Created() override;
  void Step(float seconds) override;

 private:
  // What its values or its skills were made for.
  struct Growth {
    int ProtoID = 0, Grade = 0, Level = 0;
    bool operator==(const Growth&) const = default;
  };
  struct SkillSource {
    int InstID = 0, Team = AttackingTeam;
    std::vector<int> SkillIDs;
  };

  struct Command {
    int SkillID = 0;
    float PosX = 0;  // where a skill that is aimed at a place goes
  };

  static constexpr float LongAgo = 100000;  // seconds

  void ListenToRecords();
  void TakeRow(int proto_id);
  void EndLastLife();
  Vec3 EnterBattle(Vec3 start_pos);
  float ChooseLane();
  void UpdateProtoDatas();
  void Tick(float seconds);
  void GlideAside(float seconds);
  void ShowPace(float seconds);

  void AddEquipValues(const EquipInst& piece);
  void Recover(float seconds);
  void AddRaceBuff();

  void ForgetWay();
  void EndBlowByHand();
  void UpdateMovement(float distance);
  bool CheckCanMove(const Vec2& target) const;
  void ReturnToLane();
  static float BeyondTheStrip(float direction);
  const Building* FindRoadBlock() const;
  bool IsAfterHeroes() const;
  float GoalAhead() const;
  void LeaveCheckedInOtherThan(const GameBehaviour* target);

  void UpdateSkills();
  void BuildSkills(const AvatarInst& inst);
  FightSkill* InitialSkillObject(int skill_id);
  void AddSkillAndTell(int skill_id, std::string_view fits, std::string_view fails);
  void RemoveSkillByID(int skill_id);
  bool IsInRage() const { return m_cur_rage_state; }  // also in the middle of a blow, when he is out of control
  bool IsReady(const FightSkill& skill) const;
  bool MayCast() const;
  void FollowCommands();
  bool Obey(const Command& command, FightSkill& skill, bool only_disp);
  bool IsStrike(const FightSkill& skill) const;
  bool IsCharged(const FightSkill& skill) const;
  bool CanBegin(const FightSkill& skill) const;
  bool CanCoverCurUsingSkill(const FightSkill& skill) const;
  void UseNextHeroSkill();
  GameBehaviour* FindFriendToHelp() const;
  FightSkill* FindAvailableSkillByID(int skill_id) const;
  GameBehaviour* FindTargetFor(const FightSkill& skill) const;

  float DamageAfterDefence(float damage, int att_type, const GameBehaviour* attacker) const;
  void AnswerHit(const FightSkill* att_skill);
  void Fall();
  void VanishOnceFallen();
  void Vanish();

  void BuildBody(const SceneObject* mesh, bool calc_bounds);
  void FindPoints();
  void ClearMesh() override;
  void UpdateMeshColor() override;
  std::string ClipFor(std::string_view anim_name) const;

  void AdoptPart(Renderer& part);
  void SeatRider();
  void ReplaceBodyParts(Equip& equip);
  SceneObject* PointFor(EquipType etype) const;
  void UpdateModelsByGrowth();
  void WearGradeEquip(int equip_id);
  void WearGradeTexture(const std::string& name);

  // What each frame reads stands together.
  Ticker m_ticker;
  Vec3 m_cur_pos;
  AvatarType m_type;
  AvatarLiveState m_cur_live_state;
  std::vector<Command> m_commands;  // that wait for the skill under way
  const AvatarData* m_local_data = nullptr;

  Common::GameState m_disp_mode;
  Growth m_growth;
  float m_life_time = 0;
  Vec3 m_last_seen;
  float m_cur_mp = 0, m_cur_food = 0;
  bool m_cur_rage_state = false;
  DeathStep m_cur_death_step;
  TimedCall m_removal, m_cheering;

  Vec3 m_start_pos;
  int m_cur_press_state = 0;
  Ref<GameBehaviour> m_cur_checkin_target;

  AvatarSkills m_skills;
  SkillSource m_skill_source;
  Ref<FightSkill> m_cur_weight_skill;  // the last of those under way
  int m_last_use_skill_idx = -1;

  Ref<AvatarAIFighter> m_cur_ai_fighter;
  Ref<AvatarAIWorker> m_cur_ai_worker;
  Ref<AvatarTalk> m_cur_talk;
  Ref<Horse> m_cur_horse;
  std::vector<Ref<Equip>> m_cur_equip_list;
  bool m_model_visible = true;
  std::vector<Ref<Renderer>> m_meshrender_list;  // hidden with the model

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
