#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "app/scenes/SceneController.h"
#include "battle/BattleReplay.h"
#include "battle/TargetQueries.h"
#include "data/ProductStack.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/Teams.h"
#include "platform/base/Enum.h"
#include "platform/scene/Template.h"
#include "platform/sound/Sound.h"
#include "scene/Ticker.h"

class ActivityInst;
class Avatar;
class Building;
class Button;
class CombatInst;
class DragController;
class Label;
class PlayerInst;
class Sprite;
class TaskInst;
class UIHpBar;
class UIStarRuleItem;
struct MoveDirection;
struct PlayerAction;
struct SceneData;
struct TaskData;

ENUM(BattleStage, None = 0, Start = 1, Pause = 2, Over = 3)
ENUM(BattlePlayMode, Normal = 0, AutoPilot = 1, Replay = 2)

// Statistics of a warrior in a battle. He can enter the field as several units, which are counted together.
struct AvatarResult {
  int SpawnCount = 0, DeathCount = 0, KillCount = 0;
  std::map<int, int> Victims;  // key: kind of enemy (ProtoID); value: number of kills
};

// Runs the battle that BattleInfo describes, from the set-up of the field to the return home. The derived class
// BattleScreen adds cards, boards and panels.
class BattleManager : public SceneController, public TargetQueries {
 public:
  template <class Value>
  using ByTeam = std::array<Value, 2>;  // the index is AttackingTeam or DefendingTeam

  // The stars with which a battle ends are stored as one number:
  // - In a level with objectives: a bit mask, in which each objective that is met sets one bit.
  // - In other battles: 1, 2 or 3, depending on the time.
  static constexpr int NoStars = 0;                                // the attackers have lost
  static constexpr int AllStars = 0b111;                           // gives all three stars in any kind of battle
  static constexpr std::nullopt_t CountStarsLater = std::nullopt;  // for WaitToGameOver
  static constexpr float EndingSeconds = 1;  // seconds of slow motion after the outcome is decided

  // How TryCreateWarriorByResources sends a warrior into the field. One warrior can stand for several units of the same
  // kind, which then come one after the other.
  struct WarriorOrder {
    int Team = AttackingTeam;
    bool CostsFood = false;  // the warrior has a price, which is taken from the food of the team's hero
    int BindBuildingID = 0;  // GameBehaviorID of the building that sends the units; 0 if there is none
    bool IsBoss = false;
  };
  // How CreateWarrior places a single unit.
  struct UnitPlacement {
    int Team = AttackingTeam;
    Vec3 Position;  // if this is the origin, SpawnPoint chooses the place
    int BindBuildingID = 0;
    bool IsBoss = false;
    int UnitID = 0;  // the GameBehaviorID for the new unit; 0 generates one
  };

  static inline Ref<BattleManager> Instance;

  static inline Event<> OnBattleInitialized;
  static inline Event<> OnBattleStart;
  static inline Event<> OnBattleInfoUpdated;  // raised when a building was destroyed
  // Raised by a mission to let all buildings of one kind begin to produce warriors.
  static inline Event<int /*building_id*/> OnNotifyBuildingSpawn;
  static inline Event<BattleStage> OnChangeBattleStatus;
  static inline Event<bool /*is_hero*/, bool /*on*/> OnChangeAutoBattle;
  static inline Event<AvatarInst&, int /*count*/> OnTryCreateWarrior;
  static inline Event<Avatar&, int /*bind_building_id*/> OnCreateWarrior;

  // Fields that can be set in the scene file or in its template Root/Battle:
  bool ShowHero = false;  // whether heroes walk on the field
  float SuperTime = 275;  // the time limit, in seconds
  // In the last DoubleTime seconds of most battles, food grows twice as fast.
  float DoubleTime = 155;
  float MyHeroMarginLeft = 100;  // space between the left edge of the screen and an attacker that the camera follows
  Ref<SceneObject> DynamicRoot;  // parent of souls and goods that fly over the screen
  Ref<Label> UILabelFPS;
  Ref<Sprite> UISpriteCollection;  // the sign beside the number of souls, to which souls fly

  // Whether heroes walk on the field. Otherwise they cast skills from behind the lines, outside the screen.
  bool DoHeroesWalkOnField() const { return ShowHero; }

  BattlePlayMode MyPlayMode;
  int TaskID = 0;  // ID of the task for which this battle is fought (see TaskData); 0 if there is none, and in replays
  ByTeam<RecordPtr<TribeInst>> TribeInstList;
  ByTeam<RecordPtr<AvatarInst>> CurHeroInstList;                // record of the hero who fights now or fell last
  ByTeam<std::vector<RecordPtr<AvatarInst>>> WaitHeroInstList;  // heroes who replace a dead hero, one after the other
  ByTeam<std::vector<RecordPtr<AvatarInst>>> FighterInstList;   // warriors of the tribe's formation and of the level
  ByTeam<Ref<Avatar>> HeroAvatarList;                           // figure of the hero who fights now
  Avatar* AttackingHero() const { return HeroAvatarList[AttackingTeam].Get(); }
  std::map<int, AvatarResult> AvatarResultDB;  // results of the attackers' warriors, by the ID of their records
  int CurSoulCount = 0;                        // souls that the player has collected
  int RemainSoulCount = 0;                     // the most souls that the player can collect in this battle
  // How far a unit is from the end of the field that it wants to reach:
  float NearestFriendsDist = 100000,  // the foremost attacker
      NearestWarriorsDist = 100000,   // the foremost attacker who is no hero
      NearestMonsterDist = 100000;    // the foremost defender

  // Stages (BattleManager.cpp)
  BattleStage CurBattleStage() const { return m_stage; }
  bool IsFighting() const { return m_stage == BattleStage::Start; }
  bool IsRunning() const { return IsFighting() || m_stage == BattleStage::Pause; }
  // Whether the battle is being fought or paused, and its outcome is still open.
  bool IsUndecided() const { return IsRunning() && !IsDecided(); }
  bool IsNormalPlay() const { return MyPlayMode == BattlePlayMode::Normal; }
  bool IsReplay() const { return MyPlayMode == BattlePlayMode::Replay; }
  bool IsFirstBattle() const { return m_is_first_battle; }
  // Whether this is the player's team: the attackers, except in the replay of an attack on his tribe.
  static bool IsPlayersTeam(int team);
  float CurBattleTime() const { return m_cur_battle_time; }
  const TaskData* MyTaskData() const { return m_task_data; }
  void ChangeBattleStatus(BattleStage stage);
  void RevertBattleStatus();  // ends a pause
  void ChangePauseState();
  void OnClickPause();
  // Sets the speed of the units' animations. If out_of_control is true, the units also stop walking and fighting.
  void ChangeAllAnimationSpeed(bool out_of_control, float speed);
  // Adds to the statistics of a warrior whom the attackers have sent into the field. Ignores all other units.
  void AddAvatarResultValue(int avatar_inst_id, const AvatarResult& counts);
  void AddVictim(int avatar_inst_id, int victim_proto_id);

  // Set-up (BattleSetUp.cpp)
  void InitialBattle(BattlePlayMode mode);
  void StartBattle();
  Avatar* CreateHeroAvatar(int team, const AvatarInst* inst);
  // Returns a record for units that no tribe owns, such as summoned units and guards. It is deleted after the battle.
  AvatarInst* BattleRecord(int proto_id, int grade);
  const std::vector<Ref<UIStarRuleItem>>& StarRuleItemList() const { return m_star_rules; }

  // Units and camera (BattleSpawning.cpp)
  // Sends all units of a warrior into the field, one by one. Returns their number, or 0 if they cannot be sent.
  int TryCreateWarriorByResources(AvatarInst* inst, const WarriorOrder& order);
  // Puts a single unit on the field at once, without taking food. `inst_id` is the ID of the unit's record
  // (AvatarInst).
  Avatar* CreateWarrior(int inst_id, const UnitPlacement& placement);
  // Lets the camera glide to the unit and follow it. If heroes walk on the field, does nothing for other units. If
  // they do not, does nothing for heroes.
  void TryUpdateBindingCamera(Avatar* avatar, float seconds);
  const std::vector<PooledRef<Avatar>>& EnermyBossList() const { return m_defending_bosses; }
  float HeroDeltaCam() const { return m_hero_delta_cam; }

  // Controls and counters (BattleControls.cpp)
  bool IsSuperFood() const { return m_super_food; }
  float CurFoodRecRate() const { return m_super_food ? 0.02f : 0.01f; }
  void UpdateFoodBar(int team);
  void AddCollect(int product_id, int count);
  const std::map<int, int>& CurCollections() const { return m_cur_collections; }
  // Pays with souls that the player has collected. Despite its name, `food` is the number of souls. If the player has
  // fewer, returns false and takes none.
  bool UseSoul(int team, int food);
  void AddRewardWoods(int count);
  void ShowBufferShengShuiAddOne(int team);  // shows that a buff has given the team food
  int CurSelectSkillID() const { return m_selected_skill_id; }
  void ShowSkillsOf(Avatar& hero);  // recreates the hero's skill buttons
  void OnHeroSelectSkill(int skill_id) { m_selected_skill_id = skill_id; }
  void OnHeroPressSkillTarget(Vec2 point);
  void OnHeroLRPress(bool press, MoveDirection direction);
  void OnHeroCtrlStateChanged(MoveDirection direction);
  bool AutoBattleHero() const { return m_auto_battle_hero; }
  void SetAutoBattleHero(bool on);
  bool AutoBattleWarrior() const { return m_auto_battle_warrior; }
  void SetAutoBattleWarrior(bool on);
  virtual void ChangeDrapSceneState(bool can_drag);
  void ChangeSpeed();
  void OnClickQuit();

  // The end of the battle, step by step (BattleOutcome.cpp)
  int FinishStars() const { return m_outcome.Stars.value_or(NoStars); }
  // Decides with how many stars the battle ends, unless the outcome is decided already. The fight goes on until
  // GameOver is called.
  void SetFinishStars(int stars);
  void WaitToGameOver(float delay, std::optional<int> stars);  // decides the outcome; calls GameOver after the delay
  int CalcStarsByWinner() const;
  void GameOver();                    // ends the fight and, except in a replay, reports the result to the server
  void ReallyGameOver(bool att_win);  // only ends the fight
  bool HasPlayerWon() const;
  virtual void DoFinishBattle(const ProductStacks& rewards);
  virtual void DoShowResultUI();
  void DoQuit();
  virtual void OnCloseBattleResult() { DoContinue(); }
  void DoContinue();        // leaves the scene
  void ContinueOnceRead();  // leaves the scene after two seconds, so that the player can read a warning
  bool TryReplayGame();

  // Activities and pirates (BattleActivities.cpp)
  ActivityInst* MyActivityInst() const;
  PlayerInst* MyPlayerInst() const;
  bool IsWorldBoss() const;

  // Cards, boards and panels, which the derived class BattleScreen shows. Without BattleScreen, as in some tests, the
  // battle goes on as if the player had seen and closed them.
  virtual bool CreatePrepareUI() { return false; }  // returns false if there is no panel to wait for
  virtual void ShowUIPause() {}
  virtual void CloseUIPause() {}
  virtual void CreateFriendInfo(GameBehaviour&) {}
  virtual void CreateTargetInfo(GameBehaviour&) {}
  virtual void ClearButtonList() {}  // removes all cards, skill buttons and boards
  virtual void InitialFighterSlots(int /*count*/) {}
  virtual SceneObject* CreateAvatarIcon(AvatarInst*) { return nullptr; }
  virtual void PressFighterIcon(const AvatarInst&) {}
  virtual void UpdateFighterIcons() {}
  virtual void IndicateNextFighterIcon(const AvatarInst&) {}
  virtual void ClearIndicateFighterIcon() {}
  virtual void InitialSkillList(Avatar&) {}
  virtual void InitialWordBossSkillList(Avatar&) {}
  virtual void ClearSkillButtonList(int /*team*/) {}
  virtual std::vector<int> SkillIDsOfButtons() const { return {}; }  // skills of the player's hero
  virtual void ClearRankDatas() {}
  virtual void AddRankDatas(const std::string& /*name*/, int /*value*/) {}
  virtual void ShowNextHeroCountdown(float /*seconds*/) {}
  // When the player's last hero has died: asks whether he pays for the hero's return. If he declines, he loses the
  // battle. Returns false if the hero cannot return.
  virtual bool OfferRespawn() { return false; }
  virtual void OpenHeroReturnPanel() {}  // there, the player waits for the return of his hero
  virtual void CreateBattleMissions() {}
  virtual void StepBattleMissions() {}

  TribeInst* ShownTribe() const override;
  bool IsBattle() const override { return true; }
  UIFogBoard* PutUpCurtain() override;
  BGMusic::BGMType Music() const override { return BGMusic::BGMType::Fight; }
  std::string OwnMusic() const override;
  bool TryRestartInPlace(const std::string& scene_name) override;
  void OnBackKey() override;

 protected:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override;

  // ShowWinDialog and ShowResult show the dialog and the result at the end of the battle. They return false if there is
  // nothing to show.
  virtual bool ShowWinDialog(int /*dialog_id*/) { return false; }  // the dialog has to call OnWinDialogFinish
  void OnWinDialogFinish();
  virtual bool ShowResult() { return false; }
  const ProductStacks& RewardList() const { return m_outcome.Rewards; }
  // Returns the old grade of the player's tribe if the grade has risen since it was last checked, otherwise 0.
  int RisenFromGrade();

  Ref<SceneObject> TopRoot, BottomRoot, UICenterRoot, RankRoot, FighterBtnRoot;
  Ref<Label> UILabelTargetName;

 private:
  static constexpr const char* SpeedKey = "timeScale";  // key under which Preferences stores the speed of battles
  using RecordsByRowAndGrade = std::map<std::pair<int, int>, AvatarInst*>;
  // An entry of m_spawn_queues: one or several units of the same kind that the team sends into the field, one after the
  // other.
  struct WaitCreateAvatar {
    float TickTime = 0;  // seconds until the next unit
    int InstID = 0;
    int Count = 0;  // units that have not come yet
    int BindBuildingID = 0;
    bool IsBoss = false;
  };
  // The first objective of the level. The rules KillTarget and SurviveTime end the battle as soon as they are met.
  struct FinishRule {
    int Rule = 1;  // a StarRule; 1 means to destroy the enemy's home
    // For KillTarget: the enemies' ProtoID, how many must be killed, and how many are dead.
    // For SurviveTime: TargetValue is the time in seconds.
    int TargetID = 0, TargetValue = 0, Count = 0;
  };
  // The steps at the end of a battle. Each phase is reached at most once, in this order. After Decided, the field may
  // be shown in slow motion for a moment.
  enum class EndPhase {
    Undecided,
    Decided,   // further end conditions are ignored
    Rewarded,  // the rewards are known
    Left,      // another scene is loading
  };
  struct Outcome {
    EndPhase Phase = EndPhase::Undecided;
    std::optional<int> Stars;  // empty while they are not known yet
    bool HasAttackerWon = false;
    bool SkipsResult = false;
    ProductStacks Rewards;
  };
  // A text that flies across the sky and tells what another player has done in the fight against the world boss.
  struct FlyingText {
    int TribeInstID, Lane;
    Ref<Label> What;
  };

  void ApplyStageSpeed();
  void ShowControls(bool shown);
  std::vector<Avatar*> AllUnits() const;
  void HoldUnits();
  void ReleaseUnits();
  bool HasSurvived() const;
  void TickSecond();
  void ShowFrameRate();

  void ResetBattle();
  void ClearTotalAvatars();
  static void RemoveUnit(Avatar& unit);
  void ClearTempDatas();
  bool ChooseTribes();
  void PrepareReplayOf(const CombatInst& combat);
  void InitialDisplay();
  void InitialField();
  static bool HasEnemyHome();
  void InitialSceneLayout();
  void PlaceLayoutRow(const SceneData& row, RecordsByRowAndGrade& records);
  AvatarInst* GenerateLayoutRecord(const SceneData& row);
  void PlaceLayoutUnit(const SceneData& row, const AvatarInst& record);
  void InitialFormation(int team);
  static void UpgradeEquipmentOf(AvatarInst& generated_hero);
  Vec3 LandingOfHero(int team) const;
  AvatarInst* GenerateRecord(int proto_id, int grade);
  void OpenCurtainAndStart();
  void PrepareOrStart();
  void BeginFight();
  void ShowOwnEndOfField();
  Routine CreateAvatarIconsInTurn();
  void InitialStarRules();
  void CreateStarRuleItem(int rule, int target, int value);

  void StepWaitingHeroes(float seconds);
  void CreateNextHero(int team);
  void TickField(float seconds);
  void TickSpawnQueue(int team, float seconds);
  void MoveToEndOfTurns(AvatarInst& warrior);
  void PlayNextCard();
  Vec3 SpawnPoint(int team) const;
  std::optional<float> EnemyFront(int team, Vec3 base) const;
  Avatar* Foremost(int team) const;
  void TickCamera(float seconds);
  // Lets the camera glide to the unit that UnitToFollow chooses, unless the camera follows one already.
  void FollowForemostUnit(float seconds) { TryUpdateBindingCamera(nullptr, seconds); }
  Avatar* UnitToFollow() const;
  void OnAvatarSpawn(Avatar& avatar);
  void OnHeroSpawn(Avatar& hero);
  void ShowOnBoard(Avatar& hero);
  void OnPlayersHeroSpawn(Avatar& hero);
  void StopListeningTo(Avatar& hero);
  void OnBossSpawn(Avatar& boss);
  void OnCameraStopBind();

  UIHpBar* FoodBar(int team) const;
  void StopHero();
  void ApplySpeed(float speed);
  void OnHeroHPChanged(GameBehaviour& hero);
  void ShowDanger(GameBehaviour& hero, bool is_in_danger);
  void OnAvatarChangeRageState(Avatar& hero, bool to_rage);

  bool IsDecided() const { return m_outcome.Phase != EndPhase::Undecided; }
  void OnAvatarDeath(Avatar& avatar);
  void CountKill(const Avatar& enemy);
  void OnHeroDeath(Avatar& hero);
  void OnBossDeath(Avatar& boss);
  void OnBuildingDestroied(Building& building);
  void EndAtDestroyedHome(Building& home);
  int StarsOfFight() const;
  void EndFightOf(Avatar& unit);
  Routine TryFinishCombat();
  void ShowThatResultIsReported();
  void OnFinishCombatData(int combat_inst_id, const ProductStacks& rewards);
  Routine Later(float delay, void (BattleManager::*step)());
  bool BeginAgain();

  float TimeLeft() const { return SuperTime - m_cur_battle_time - m_lost_time; }
  void SetClockRight();
  bool InitialActivity();
  void StartActivity();
  void ShowActivityRanking();
  void ListenToActivity();
  bool IsPartOf(int activity_id) const;
  void ListenToRespawn();
  void ReviveHero();
  void ListenToPirates();
  void UpdateBossHPByActivity();
  void OnActivityBossSpawn(Avatar& boss);
  void KeepFallenHeroDown();
  void DriveEnemiesOff(const Avatar& hero) const;
  void GuardReturned(Avatar& hero);
  void SetEnemyAwake(bool awake);
  void OnWorldBossHeroDeath();
  void ReportHeroDeath();
  void OnHeroDeathConfirmed();
  void OnGetPushActivityData();
  void FlyText(int tribe_inst_id, const std::string& text);
  void StartFlight(Label& text, int lane);
  std::optional<int> FreeLaneForText() const;
  void StartPirates();
  void PlaceMoneyChest();
  void StepShownGold(float seconds);

  BattleStage m_stage, m_stage_before;  // the present stage, and the one to which RevertBattleStatus returns
  // Units that neither the player nor the AI controls, because of a pause or slow motion.
  std::optional<std::vector<PooledRef<Avatar>>> m_held_units;
  const TaskData* m_task_data = nullptr;
  bool m_is_first_battle = false;
  float m_default_super_time = 0;  // time limit of the scene, for battles that have none of their own

  float m_cur_battle_time = 0;  // seconds of the fight, without pauses
  // Seconds missing in m_cur_battle_time, for example after a pause. Only counted if the server has set the end of the
  // battle.
  float m_lost_time = 0;
  BattleReplay m_replay;
  Ticker m_second_tick, m_field_tick;
  float m_super_food_seconds = 0;  // length of the last part of the battle, in which food grows twice as fast
  bool m_super_food = false;

  std::vector<TemporaryAvatar> m_generated_records;  // owns the avatar records that GenerateRecord has created
  // The records that BattleRecord() has created, for reuse with the same table row and grade.
  RecordsByRowAndGrade m_battle_records;
  UnitList m_temporary_units;  // units that some skills summon (IsTempLife); they are not in TotalAvatarList
  std::vector<PooledRef<Avatar>> m_level_units;  // units that the level has placed on the field before the fight
  std::vector<PooledRef<Avatar>> m_defending_bosses, m_attacking_bosses;
  ByTeam<std::vector<WaitCreateAvatar>> m_spawn_queues;
  std::vector<RecordPtr<AvatarInst>> m_next_warriors;  // order in which automatic play sends out the warriors
  ByTeam<float> m_next_hero_seconds{};                 // seconds until the next waiting hero comes
  // The food that a team's hero had when he died. The team's next hero gets it, or the dead hero himself if ReviveHero
  // brings him back.
  ByTeam<float> m_inherited_food{};

  PooledRef<Avatar> m_followed_unit;  // the unit that the camera follows
  // How many seconds the camera has been idle. After one second, it follows a unit again.
  float m_free_camera_seconds = 0;
  float m_hero_delta_cam = 0;  // distance between the followed unit and the middle of the screen

  std::map<int, int> m_cur_collections;
  int m_won_wood = 0;
  int m_selected_skill_id = -1;
  bool m_auto_battle_hero = false, m_auto_battle_warrior = false;
  ByTeam<bool> m_is_in_danger{};          // the hero glows, because he has few hit points
  ByTeam<Ref<SceneObject>> m_food_signs;  // signs beside the food bars, which show that a buff has given food

  FinishRule m_finish_rule;
  std::vector<Ref<UIStarRuleItem>> m_star_rules;
  Outcome m_outcome;
  // The last known grade of the attackers' tribe. Lets RisenFromGrade notice that the grade has risen.
  int m_known_tribe_grade = 1;

  RecordPtr<ActivityInst> m_activity_inst;
  RecordPtr<PlayerInst> m_player_inst;
  RecordPtr<TaskInst> m_robbed_ship;  // the trading ship that pirates attack
  double m_my_score = 0;
  TimedCall m_death_report;
  std::vector<FlyingText> m_flying_texts;
  int m_gold = 0, m_shown_gold = 0;  // gold on the robbed ship; the shown number rolls towards the real one
  float m_gold_roll_seconds = 0;     // seconds since the shown number last changed, while it rolls

  SoundClip AudioOnStart, AudioOnRage, AudioOnWin, AudioOnLose;
  Ref<DragController> DragControllScene;
  Ref<SceneObject> StarRuleRoot, SoulRoot, WoodsRoot, MoneyRoot;
  Ref<Label> UILabelMyScore, UILabelCountDown, UILabelMyName, UILabelCollection, UILabelWoods, UILabelMoney, SpeedLabel;
  Ref<Button> UIBtnPause, UIBtnQuit, BtnSpeed;
  std::vector<Ref<UIHpBar>> UIFoodbarList;
  std::vector<Ref<SceneObject>> RootShengShuiList;
  Template<UIStarRuleItem> PrefabStarRuleItem;
  Template<SceneObject> PrefabEffectCollect;
  Template<Label> PrefabFlyingText;
  Template<SceneObject> PrefabShengShuiJiaYi;

  FIELDS(BattleManager, ShowHero, SuperTime, DoubleTime, MyHeroMarginLeft, AudioOnStart, AudioOnRage, AudioOnWin,
         AudioOnLose, PrefabStarRuleItem)
  OPTIONAL_FIELDS(BattleManager, DynamicRoot, UISpriteCollection, TopRoot, BottomRoot, UICenterRoot, RankRoot,
                  FighterBtnRoot, UILabelTargetName, DragControllScene, StarRuleRoot, SoulRoot, WoodsRoot, MoneyRoot,
                  UILabelMyScore, UILabelCountDown, UILabelMyName, UILabelFPS, UILabelCollection, UILabelWoods,
                  UILabelMoney, SpeedLabel, UIBtnPause, UIBtnQuit, BtnSpeed, UIFoodbarList, RootShengShuiList,
                  PrefabEffectCollect, PrefabFlyingText, PrefabShengShuiJiaYi)
  OPERATIONS(BattleManager, OnClickPause, ChangeSpeed, OnClickQuit)
};
