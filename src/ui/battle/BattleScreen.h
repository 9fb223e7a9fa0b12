#pragma once

#include <vector>

#include "battle/BattleManager.h"

class BattleLessons;
class BtnCreateFighterByFood;
class BtnCreateIcon;
class BtnCreateSkill;
class FightSkill;
class TouchScreen;
class UIActRankBoard;
class UIAvatarItem;
class UIBattleBoards;
class UIBattleResult;
class UIRagePlace;
enum class SkillOwner;
struct SkillData;

// The battle with everything that the player sees and taps: adds cards, skill buttons, boards and panels to
// BattleManager. The battle scenes create an object of this class.
class BattleScreen : public BattleManager {
 public:
  static BattleScreen* Get();  // null outside a battle

  static inline Event<BtnCreateFighterByFood&> OnCreateAvatarIcon;

  // Cards (BattleScreenCards.cpp). A tap on a card sends its warrior or boss into the battle.
  const std::vector<Ref<BtnCreateFighterByFood>>& FighterBtnList() const { return m_fighter_btn_list; }
  void InitialFighterSlots(int count) override;
  SceneObject* CreateAvatarIcon(AvatarInst* inst) override;  // returns null if no slot is free
  void PressFighterIcon(const AvatarInst& inst) override;
  void UpdateFighterIcons() override;
  void TakeAlong(AvatarInst& boss);  // adds the boss's card if he has enough power for a battle
  void IndicateNextFighterIcon(const AvatarInst& inst) override;
  void ClearIndicateFighterIcon() override;

  // Skill buttons (BattleScreenSkills.cpp)
  const std::vector<Ref<BtnCreateSkill>>& SkillBtnList() const { return m_skill_btn_list; }
  std::vector<int> SkillIDsOfButtons() const override;
  void InitialSkillList(Avatar& hero) override;
  void InitialWordBossSkillList(Avatar& boss) override;
  void ClearSkillButtonList(int team) override;
  void IndicateNextSkillIcon(const SkillData& row);
  void ClearIndicateSkillIcon();

  // Panels (BattleScreenPanels.cpp)
  bool CreatePrepareUI() override;
  void ShowUIPause() override;
  void CloseUIPause() override;
  void CreateFriendInfo(GameBehaviour& target) override;
  void CreateTargetInfo(GameBehaviour& target) override;
  void ClearRankDatas() override;
  void AddRankDatas(const std::string& name, int value) override;
  void ShowNextHeroCountdown(float seconds) override;
  void OpenHeroReturnPanel() override;
  bool OfferRespawn() override;
  void OnCloseBattleResult() override;
  // If the tribe has risen by a grade during the battle, announces that before it calls `then`. Use this for every
  // button that closes the result of the battle.
  void ShowNewGradeAndThen(std::function<void()> then);

  Vec3 PlaceOfWarnings() const override;

  void CreateBattleMissions() override;
  void StepBattleMissions() override;

  void ClearButtonList() override;
  void ChangeDrapSceneState(bool can_drag) override;

 private:
  static constexpr int SlotCount = 4;

  void Created() override;
  void PointAt(Ref<SceneObject>& pointer, BtnCreateIcon& button) const;
  static void Discard(Ref<SceneObject>& object);  // destroys the object, if there is one, and clears the reference

  BtnCreateFighterByFood* FindCard(const AvatarInst& inst) const;
  SceneObject* Pedestal(int slot) const;
  void SlideIntoSlot(BtnCreateFighterByFood& card, int slot) const;
  void OnBtnDoAction(BtnCreateIcon& button, bool was_used);
  void OnBtnEnabledForHuoYan(BtnCreateFighterByFood& card, bool enabled);
  void OnBuildingHomePKUpdateNext(int team, AvatarInst* inst);
  void ClearCards();

  void CreateSkillIcon(FightSkill* skill, const Template<BtnCreateSkill>& prefab, SceneObject* root, SkillOwner owner);
  void CreatePassiveIcons(const std::vector<Ref<FightSkill>>& skills, int team, SkillOwner owner);

  void OnClickSurrender();
  void ListenToPanels();
  void LineUp();
  void ShowLineUp();
  void ClearPanels();
  bool ShowWinDialog(int dialog_id) override;
  bool ShowResult() override;
  Routine CheckShowAvatarRecruit();

  Template<UIBattleResult> PrefabUIResult;
  Ref<UIBattleBoards> Boards;
  Ref<UIActRankBoard> RankBoard;
  Ref<UIRagePlace> RagePlace;
  Ref<BattleLessons> m_lessons;
  Ref<UIBattleResult> m_game_result;
  // The attackers' heroes, if they have several. Always empty against the world boss.
  std::vector<RecordPtr<AvatarInst>> m_line_up;

  std::vector<Ref<BtnCreateFighterByFood>> m_fighter_btn_list;
  std::vector<Ref<BtnCreateSkill>> m_skill_btn_list;
  Ref<BtnCreateFighterByFood> m_boss_btn;
  std::vector<int> m_empty_slot_list;        // free slots for cards; the next card gets the first one
  std::map<int, Ref<SceneObject>> m_flames;  // by slot: flames below usable cards while food grows twice as fast
  Ref<SceneObject> m_indicate_fight_effect, m_indicate_skill_effect;

  float FighterIconWidth = 140;
  Template<BtnCreateFighterByFood> PrefabFighterBtn, PrefabBossBtn;
  Ref<SceneObject> BossBtnRoot;
  std::vector<Ref<SceneObject>> DiZuoList;  // the pedestals under the cards of the warriors
  std::vector<Ref<UIAvatarItem>> NextFighterList;
  Template<SceneObject> PrefabEffectHuoYan, PrefabEffectPoShui, PrefabEffectIndicate;  // flame, splash and pointer

  Template<BtnCreateSkill> PrefabSkillBtn, PrefabSkillBtnNormal, PrefabSkillBtnInternal;
  std::vector<Ref<SceneObject>> SkillBtnRoot, SkillRootInternalList;
  Ref<SceneObject> SkillRootNormal, HeroControlRoot;
  std::vector<Ref<Sprite>> HeroPreList;
  Ref<TouchScreen> MyTouchScreen;

  FIELDS(BattleScreen, FighterIconWidth)
  OPTIONAL_FIELDS(BattleScreen, PrefabUIResult, Boards, RankBoard, RagePlace, PrefabFighterBtn, PrefabBossBtn,
                  BossBtnRoot, DiZuoList, NextFighterList, PrefabEffectHuoYan, PrefabEffectPoShui, PrefabEffectIndicate,
                  PrefabSkillBtn, PrefabSkillBtnNormal, PrefabSkillBtnInternal, SkillBtnRoot, SkillRootInternalList,
                  SkillRootNormal, HeroControlRoot, HeroPreList, MyTouchScreen)
  OPERATIONS(BattleScreen, OnClickSurrender)
};
