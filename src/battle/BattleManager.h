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
#include "platform/base/Enum.h"
#include "platform/scene/Template.h"
#include "platform/sound/Sound.h"
#include "scene/Ticker.h"

class ActivityInst;
class Avatar;
class Building;
class Button;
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

// What the units of one warrior did in a battle.
struct AvatarResult {
  int SpawnCount = 0, DeathCount = 0, KillCount = 0;
  std::map<int, int> Victims;  // how many of each row
};

// Runs a battle, from the ticket (BattleInfo) to the way home. Team 0 is the player's side, and attacks from the left.
// Cards, boards and panels are its heir's, BattleScreen; a battle can be fought without them.
class BattleManager : public SceneController, public TargetQueries {
 public:
  template <class Value>
  using ByTeam = std::array<Value, 2>;
  static constexpr int AllStars = 7;
  static constexpr int StarsEarned = -1;  // for WaitToGameOver

  static inline Ref<BattleManager> Instance;

  static inline Event<> OnBattleInitialized;
  static inline Event<> OnBattleStart;
  static inline Event<> OnBattleInfoUpdated;                       // a building has fallen
  static inline Event<int /*building_id*/> OnNotifyBuildingSpawn;  // raised by missions
  static inline Event<BattleStage> OnChangeBattleStatus;
  static inline Event<bool /*is_hero*/, bool /*on*/> OnChangeAutoBattle;
  static inline Event<AvatarInst&, int /*count*/> OnTryCreateWarrior;
  static inline Event<Avatar&, int /*bind_building_id*/> OnCreateWarrior;

  // Set on the scene
  bool ShowHero = false;         // heroes walk on the field; else they cast from behind their lines
  float SuperTime = 275;         // the time limit, in seconds
  float DoubleTime = 155;        // seconds left when food begins to grow twice as fast
  float MyHeroMarginLeft = 100;  // between the edge of the screen and the unit that the camera follows
  Ref<SceneObject> DynamicRoot;  // for what flies over the screen
  Ref<Label> UILabelFPS;
  Ref<Sprite> UISpriteCollection;  // where souls fly

  BattlePlayMode MyPlayMode;
  int TaskID = 0;
  ByTeam<RecordPtr<TribeInst>> TribeInstList;
  ByTeam<RecordPtr<AvatarInst>> CurHeroInstList;
  ByTeam<Ref<Avatar>> HeroAvatarList;
  ByTeam<std::vector<RecordPtr<AvatarInst>>> WaitHeroInstList, FighterInstList;
  std::map<int, AvatarResult> AvatarResultDB;  // by record, of team 0
  int CurSoulCount = 0;                        // collected
  int RemainSoulCount = 0;                     // that the battle has to give
  // Of the foremost from the end that it marches to.
  float NearestFriendsDist = 100000, NearestWarriorsDist = 100000, NearestMonsterDist = 100000;

  // Stages (BattleManager.cpp)
  BattleStage CurBattleStage() const { return m_stage; }
  bool IsFighting() const { return m_stage == BattleStage::Start; }
  bool IsRunning() const { return IsFighting() || m_stage == BattleStage::Pause; }
  // Whoever is sent out later does not come.
  bool IsUndecided() const { return IsRunning() && !m_decided_stars; }
  bool IsNormalPlay() const { return MyPlayMode == BattlePlayMode::Normal; }
  bool IsReplay() const { return MyPlayMode == BattlePlayMode::Replay; }
  bool IsFirstBattle() const { return m_is_first_battle; }
  static bool IsPlayersTeam(int team);  // 1 in the replay of an attack on him
  float CurBattleTime() const { return m_cur_battle_time; }
  const TaskData* MyTaskData() const { return m_task_data; }
  void ChangeBattleStatus(BattleStage stage);
  void RevertBattleStatus();  // ends a pause
  void ChangePauseState();
  void OnClickPause();
  void ChangeAllAnimationSpeed(bool out_of_control, float speed);
  void AddAvatarResultValue(int avatar_inst_id, int spawn, int death, int kill);
  void AddVictim(int avatar_inst_id, int victim_proto_id);

  // Set-up (BattleSetUp.cpp)
  void InitialBattle(BattlePlayMode mode);
  void StartBattle();
  Avatar* CreateHeroAvatar(int team, const AvatarInst* inst);
  // A record of no tribe for summoned units and guards, which goes with the battle. Null without a row.
  AvatarInst* BattleRecord(int proto_id, int grade);
  const std::vector<Ref<UIStarRuleItem>>& StarRuleItemList() const { return m_starrule_item_list; }

  // Units and camera (BattleSpawning.cpp)
  // Queues the units of a warrior, and says how many they are: 0 when they cannot come.
  int TryCreateWarriorByResources(AvatarInst* inst, int team, bool use_res, int bind_building_id, bool isboss);
  // At once. For a position at the origin the place is chosen: behind the team's front.
  Avatar* CreateWarrior(int inst_id, int unit_id, int team, Vec3 position, int bind_building_id, bool isboss);
  void TryUpdateBindingCamera(Avatar* avatar, bool force_change, float time);
  const std::vector<PooledRef<Avatar>>& EnermyBossList() const { return m_enermy_boss_list; }
  float HeroDeltaCam() const { return m_hero_delta_cam; }

  // Controls and counters (BattleControls.cpp)
  bool IsSuperFood() const { return m_super_food; }
  float CurFoodRecRate() const { return m_super_food ? 0.02f : 0.01f; }
  void UpdateFoodBar(int team);
  void AddCollect(int product_id, int count);
  const std::map<int, int>& CurCollections() const { return m_cur_collections; }
  bool UseSoul(int team, int food);
  void AddRewardWoods(int count);
  void ShowBufferShengShuiAddOne(int slot);  // a buff has given food to the player's side, 0, or the other
  int CurSelectSkillID() const { return m_cur_sel_skill_id; }
  void ShowSkillsOf(Avatar& hero);  // anew, once he is on the field
  void OnHeroSelectSkill(int skill_id) { m_cur_sel_skill_id = skill_id; }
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

  // The outcome (BattleOutcome.cpp). Stars are a bit for each star line that is met, or a count where there are no
  // lines; 0 is a defeat. The first end that comes decides.
  int FinishStars() const { return m_finish_stars; }
  void SetFinishStars(int stars);  // for the GameOver that follows
  bool HasPlayerWon() const;
  void WaitToGameOver(float delay, int stars);  // in slow motion
  int CalcStarsByWinner() const;
  void GameOver();
  void ReallyGameOver(bool att_win);
  virtual void DoFinishBattle(const ProductStacks& rewards);
  virtual void DoShowResultUI();
  void DoQuit();
  virtual void OnCloseBattleResult() { DoContinue(); }
  void DoContinue();        // leaves the scene
  void ContinueOnceRead();  // once a warning has been read
  bool TryReplayGame();

  // Activities and pirates (BattleActivities.cpp)
  ActivityInst* MyActivityInst() const;
  PlayerInst* MyPlayerInst() const;
  bool IsWorldBoss() const;

  // What the heir shows
  virtual bool CreatePrepareUI() { return false; }  // false without such a panel: the fight starts at once
  virtual void ShowUIPause() {}
  virtual void CloseUIPause() {}
  virtual void CreateFriendInfo(GameBehaviour&) {}
  virtual void CreateTargetInfo(GameBehaviour&, bool /*show_single_boss*/) {}
  virtual void ClearButtonList() {}  // and the boards
  virtual void InitialFighterSlots(int /*count*/) {}
  virtual SceneObject* CreateAvatarIcon(AvatarInst*) { return nullptr; }
  virtual void PressFighterIcon(const AvatarInst&) {}
  virtual void UpdateFighterIcons() {}
  virtual void IndicateNextFighterIcon(const AvatarInst&) {}
  virtual void ClearIndicateFighterIcon() {}
  virtual void InitialSkillList(Avatar&) {}
  virtual void InitialWordBossSkillList(Avatar&) {}
  virtual void ClearSkillButtonList(int /*team*/) {}
  virtual std::vector<int> SkillIDsOfButtons() const { return {}; }  // of the player's hero, in their order
  virtual void ClearRankDatas() {}
  virtual void AddRankDatas(const std::string& /*name*/, int /*value*/) {}
  virtual void ShowNextHeroCountdown(float /*seconds*/) {}
  virtual bool OfferRespawn() { return false; }  // after the last hero has fallen; who declines loses the battle
  virtual void ShowWorldBossSpawn() {}           // the player's hero has fallen in an activity
  virtual void CreateBattleMissions() {}
  virtual void StepBattleMissions() {}

  TribeInst* ShownTribe() const override;
  bool IsBattle() const override { return true; }
  UIFogBoard* LayFogBoard() override;
  BGMusic::BGMType Music() const override { return BGMusic::BGMType::Fight; }
  std::string OwnMusic() const override;
  bool RestartInPlace(const std::string& scene_name) override;
  void OnBackKey() override;

 protected:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  void Destroyed() override;

  // Steps of the end that the heir's panels take over.
  virtual bool ShowWinDialog(int /*dialog_id*/) { return false; }  // which then calls OnWinDialogFinish
  void OnWinDialogFinish();
  virtual bool ShowResult() { return false; }  // false without a panel for it: the battle is left
  const ProductStacks& RewardList() const { return m_reward_list; }
  // The grade of the player's tribe at the set-up or the last question; 0 unless it has risen since.
  int RisenFromGrade();

  Ref<SceneObject> TopRoot, BottomRoot, UICenterRoot, RankRoot, FighterBtnRoot;
  Ref<Label> UILabelTargetName;

 private:
  static constexpr const char* SpeedKey = "timeScale";  // in the preferences
  using RecordsByRowAndGrade = std::map<std::pair<int, int>, AvatarInst*>;
  struct WaitCreateAvatar {
    float TickTime = 0;  // until the next unit
    int InstID = 0;
    int Count = 0;
    int BindBuildingID = 0;
    bool IsBoss = false;
  };
  // What ends the battle before the enemy's home falls.
  struct FinishRule {
    int Rule = 1;  // a StarRule
    int TargetID = 0, TargetValue = 0, Count = 0;
  };
  // What another player does to the world boss.
  struct FlyingText {
    int TribeInstID, Lane;
    Ref<Label> What;
  };

  void ApplyStageSpeed();
  void ShowRoots(bool shown);
  std::vector<Avatar*> AllUnits() const;
  void TickSecond();

  void ResetBattle();
  void ClearTotalAvatars();
  static void RemoveUnit(Avatar& unit);
  void ClearTempDatas();
  bool ChooseTribes();
  void InitialDisplay();
  void InitialField();
  static bool HasEnemyHome();  // a prison is none
  void InitialSceneLayout();
  void PlaceLayoutRow(const SceneData& row, RecordsByRowAndGrade& records);
  void InitialFormation(int team);
  Vec3 LandingOfHero(int team) const;
  AvatarInst* GenerateRecord(int proto_id, int grade);
  void OpenCurtainAndStart();
  void PrepareOrStart();
  void BeginFight();
  Routine CreateAvatarIconsInTurn();
  void InitialStarRules();
  void CreateStarRuleItem(int rule, int target, int value);

  void StepWaitingHeroes(float seconds);
  void TickField(float seconds);
  void TickSpawnQueue(int team, float seconds);
  void SendNextInTurn();
  Vec3 SpawnPoint(int team) const;
  std::optional<float> EnemyFront(int team, Vec3 base) const;
  Avatar* Foremost(int team) const;
  void TickCamera(float seconds);
  void OnAvatarSpawn(Avatar& avatar);
  void OnHeroSpawn(Avatar& hero);
  void StopListeningTo(Avatar& hero);
  void OnBossSpawn(Avatar& boss);
  void OnCameraStopBind();

  UIHpBar* FoodBar(int team) const;
  void StopHero();
  void ApplySpeed(float speed);
  void OnHeroHPChanged(GameBehaviour& hero);
  void OnAvatarChangeRageState(Avatar& hero, bool to_rage);

  void OnAvatarDeath(Avatar& avatar);
  void OnHeroDeath(Avatar& hero);
  void OnBossDeath(Avatar& boss);
  void OnBuildingDestroied(Building& building);
  Routine TryFinishCombat();
  void OnFinishCombatData(int combat_inst_id, const ProductStacks& rewards);
  Routine Later(float delay, void (BattleManager::*step)());
  bool BeginAgain();

  float TimeLeft() const { return SuperTime - m_cur_battle_time - m_lost_time; }
  void SetClockRight();
  bool InitialActivity();
  void StartActivity();
  void ShowActivityRanking();
  void ListenToActivity();
  void UpdateBossHPByActivity();
  void OnActivityBossSpawn(Avatar& boss);
  void KeepFallenHeroDown();
  void DriveEnemiesOff(const Avatar& hero) const;
  void GuardReturned(Avatar& hero);
  void SetEnemyAwake(bool awake);
  void OnWorldBossHeroDeath();
  void ReportHeroDeath();
  void OnGetPushActivityData();
  void FlyText(int tribe_inst_id, const std::string& text);
  void StartPirates();
  void StepPiratePoints(float seconds);

  BattleStage m_stage, m_org_battle_status;
  std::optional<std::vector<PooledRef<Avatar>>> m_held_units;  // while all are out of control
  const TaskData* m_task_data = nullptr;
  bool m_is_first_battle = false;
  float m_scene_super_time = 0;  // SuperTime as the scene has it

  float m_cur_battle_time = 0;
  float m_lost_time = 0;  // of SuperTime; below 0 where the fight has run faster than the clock
  BattleReplay m_replay;
  Ticker m_second_tick, m_field_tick;
  float m_double_time = 0;
  bool m_super_food = false;

  std::vector<TemporaryAvatar> m_own_records;
  RecordsByRowAndGrade m_battle_records;  // among them
  UnitList m_tmp_avatar_list;
  std::vector<PooledRef<Avatar>> m_scene_avatar_list, m_enermy_boss_list, m_friend_boss_list;
  ByTeam<std::vector<WaitCreateAvatar>> m_wait_to_create_list;
  std::vector<RecordPtr<AvatarInst>> m_warrior_turns;  // of the player's warriors whose cards stay
  ByTeam<float> m_wait_hero_spawns{}, m_remain_food{};

  PooledRef<Avatar> m_cur_bind_avatar;
  float m_not_bind_time = 0, m_hero_delta_cam = 0;

  std::map<int, int> m_cur_collections;
  int m_total_reward_woods = 0;
  int m_cur_sel_skill_id = -1;
  bool m_auto_battle_hero = false, m_auto_battle_warrior = false;
  ByTeam<bool> m_is_in_danger{};
  ByTeam<Ref<SceneObject>> m_dic_ShengShui;

  FinishRule m_finish_rule;
  std::vector<Ref<UIStarRuleItem>> m_starrule_item_list;
  std::optional<int> m_decided_stars;  // from the first end condition on
  int m_finish_stars = 0;
  bool m_is_win = false;  // the attacker has won
  bool m_has_do_finish = false, m_has_continue = false, m_skip_game_result = false;
  ProductStacks m_reward_list;
  int m_last_tribe_grade = 1;

  RecordPtr<ActivityInst> m_activity_inst;
  RecordPtr<PlayerInst> m_player_inst;
  RecordPtr<TaskInst> m_voyage;  // that pirates lie in wait for
  double m_my_score = 0;
  TimedCall m_death_report;
  std::vector<FlyingText> m_flying_texts;
  int m_last_point = 0, m_target_point = 0;
  float m_money_tick = 0;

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
