#include "battle/BattleManager.h"
#include "model/base/CommonManager.h"
#include "platform/storage/Preferences.h"
#include "platform/ui/Ui.h"
#include "scene/MeshColor.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectManager.h"
#include "world/DragController.h"
#include "world/WorldManager.h"
#include "world/scenery/ScreenEffects.h"

namespace {

void TurnScreenRed() {
  constexpr Color Red{1, 0, 0, 1}, Black{0, 0, 0, 1};
  constexpr float Brightness = 0.75f;
  WorldManager::Instance->ChangeColorFilterEffect(/*saturation=*/Red, /*balance_light=*/Black, /*balance_dark=*/Black,
                                                  Brightness, 0, 0, 0);
}

}  // namespace

// --- food and counters ---

UIHpBar* BattleManager::FoodBar(int team) const {
  return team >= 0 && team < std::ssize(UIFoodbarList) ? UIFoodbarList[team].Get() : nullptr;
}

// Shows how much food the team's hero has.
void BattleManager::UpdateFoodBar(int team) {
  UIHpBar* bar = IsNormalPlay() ? FoodBar(team) : nullptr;
  const Avatar* hero = bar ? HeroAvatarList[team].Get() : nullptr;
  if (!hero || hero->MaxFood <= 0) return;
  const float growth_per_second = hero->CurFoodRecover * CurFoodRecRate() / hero->MaxFood;  // for an animation
  bar->SetFillAmount(hero->CurFood() / hero->MaxFood, growth_per_second);
  bar->SetLabelNums(FloorToInt(hero->CurFood()), CeilToInt(hero->MaxFood));
}

// Adds goods that the player has collected. Souls (ExpWater) are counted apart from other goods, up to RemainSoulCount.
void BattleManager::AddCollect(int product_id, int count) {
  const int most_souls = RemainSoulCount;  // 0 if this battle's rewards contain none
  const bool is_counted_apart = product_id == CommonManager::ExpWaterProductID && most_souls > 0;
  if (!is_counted_apart) {
    m_cur_collections[product_id] += count;
    return;
  }
  if (CurSoulCount >= most_souls) return;
  CurSoulCount = std::min(CurSoulCount + count, most_souls);
  SetText(UILabelCollection, CurSoulCount);
  if (UISpriteCollection) EffectManager::CreateEffect(PrefabEffectCollect, &UISpriteCollection->Object());
}

bool BattleManager::UseSoul(int team, int food) {
  if (CurSoulCount < food) return false;
  CurSoulCount -= food;
  if (team == AttackingTeam) SetText(UILabelCollection, CurSoulCount);
  return true;
}

void BattleManager::AddRewardWoods(int count) {
  m_won_wood += count;
  SetShown(WoodsRoot, m_won_wood > 0);
  SetText(UILabelWoods, m_won_wood);
}

// Plays the animation of a sign beside the team's food bar, because a buff has given the team food.
void BattleManager::ShowBufferShengShuiAddOne(int team) {
  if (team >= std::ssize(RootShengShuiList)) return;
  Ref<SceneObject>& sign = m_food_signs[team];
  if (!sign) sign = PrefabShengShuiJiaYi.Create(RootShengShuiList[team].Get());
  if (!sign) return;
  for (Tween* each : sign->AllBelow<Tween>()) each->Restart();
}

// --- the player's hero ---

void BattleManager::ShowSkillsOf(Avatar& hero) {
  const int team = hero.Team;
  if (HeroAvatarList[team].Get() != &hero) return;
  ClearSkillButtonList(team);
  InitialSkillList(hero);
}

void BattleManager::OnHeroPressSkillTarget(Vec2 point) {
  const bool is_cast = AttackingHero() && AttackingHero()->CastSkill(m_selected_skill_id, point.x, false);
  if (is_cast) m_selected_skill_id = -1;
}

// The player presses or releases a direction: his hero starts or stops walking. A press switches off the hero's
// automatic play.
void BattleManager::OnHeroLRPress(bool press, MoveDirection direction) {
  Avatar* hero = AttackingHero();
  if (!hero || !IsNormalPlay()) return;
  if (press) SetAutoBattleHero(false);  // before the hero starts to walk, because this call stops him
  hero->ChangeMoveState(press, direction);
  TryUpdateBindingCamera(hero, 0.3f);
}

// Makes the hero walk in the given direction. MoveDirection::None stops him.
void BattleManager::OnHeroCtrlStateChanged(MoveDirection direction) {
  for (const MoveDirection each : {MoveDirection::Left, MoveDirection::Right}) {
    if (each != direction) OnHeroLRPress(false, each);
  }
  if (direction != MoveDirection::None) OnHeroLRPress(true, direction);
}

void BattleManager::StopHero() {
  if (!AttackingHero() || !DoHeroesWalkOnField()) return;
  AttackingHero()->ChangeMoveState(false, MoveDirection::Left);
  AttackingHero()->ChangeMoveState(false, MoveDirection::Right);
}

// Lets a hero glow red while he has few hit points.
void BattleManager::OnHeroHPChanged(GameBehaviour& hero) {
  constexpr float LowestInFirstBattle = 0.3f;
  const float hp_rate = hero.CurHP() / hero.MaxHP;
  ShowDanger(hero, hp_rate < Common::Instance->HeroDangerRate);

  // The rest has no effect at present, because the hero of the first battle stays outside the screen.
  const bool must_be_saved = m_is_first_battle && hero.Team == AttackingTeam && hp_rate < LowestInFirstBattle;
  if (!must_be_saved) return;
  SetFinishStars(AllStars);
  GameOver();
}

// Starts or ends the red glow of a hero who is in danger. The glow pulses once a second.
void BattleManager::ShowDanger(GameBehaviour& hero, bool is_in_danger) {
  const bool was_in_danger = m_is_in_danger[hero.Team];
  if (is_in_danger == was_in_danger) return;
  m_is_in_danger[hero.Team] = is_in_danger;
  MeshColor* look = hero.CurMeshColor();
  if (!look) return;
  if (is_in_danger) {
    constexpr Color RedGlow{0.4f, 0.08f, 0.02f, 0};
    constexpr float UntilStopped = 0;
    look->StartFlash(MeshColor::BlendMode::Plus, /*start_color=*/{}, RedGlow, /*interval=*/1, UntilStopped);
  } else {
    look->StopFlash();
  }
}

// While the player's hero is in a rage, the screen turns red, the hero has other skills, and the cards of his warriors
// are hidden.
void BattleManager::OnAvatarChangeRageState(Avatar& hero, bool to_rage) {
  if (hero.Team != AttackingTeam) return;
  if (to_rage) {
    TurnScreenRed();
    if (!hero.Get<PlainColors>()) hero.Object().Add<PlainColors>();  // the red filter does not colour him
    Common::PlaySound(AudioOnRage);
  } else {
    WorldManager::Instance->ResetColorFilterEffect();
  }
  ShowSkillsOf(hero);
  SetShown(FighterBtnRoot, !to_rage);
}

// --- switches ---

// Switches automatic play of the player's hero on or off.
void BattleManager::SetAutoBattleHero(bool on) {
  if (on == m_auto_battle_hero) return;
  m_auto_battle_hero = on;
  StopHero();
  if (DoHeroesWalkOnField() && AttackingHero()) AttackingHero()->SetAIFighter(on);
  ChangeDrapSceneState(on || !DoHeroesWalkOnField());  // a drag moves the camera, unless the player steers the hero
  OnChangeAutoBattle(true, on);
}

void BattleManager::SetAutoBattleWarrior(bool on) {
  if (on == m_auto_battle_warrior) return;
  m_auto_battle_warrior = on;
  if (!on) ClearIndicateFighterIcon();
  OnChangeAutoBattle(false, on);
}

void BattleManager::ChangeDrapSceneState(bool can_drag) {
  if (DragControllScene) DragControllScene->Draggable = can_drag;
}

void BattleManager::ChangeSpeed() {
  if (IsWorldBoss()) return;
  ApplySpeed(Engine::TimeScale * 2);
  Preferences::SetFloat(SpeedKey, Engine::TimeScale);
}

// Sets the speed of the battle. A value above the fastest speed sets it back to 1, so that one button can switch
// through all speeds. Against the world boss, the speed is always 1.
void BattleManager::ApplySpeed(float speed) {
  constexpr float Fastest = 4;
  const bool is_allowed = speed >= 1 && speed <= Fastest && !IsWorldBoss();
  Engine::TimeScale = is_allowed ? speed : 1;
  SetText(SpeedLabel, "X{0}", ToInt(Engine::TimeScale));
}

// The player gives up: his hero leaves the field or, if heroes do not walk on the field, the battle ends.
void BattleManager::OnClickQuit() {
  if (!DoHeroesWalkOnField()) return DoQuit();
  if (AttackingHero()) AttackingHero()->RemoveAvatar(false);
}
