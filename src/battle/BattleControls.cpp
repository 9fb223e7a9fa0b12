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

// --- food and counters ---

UIHpBar* BattleManager::FoodBar(int team) const {
  return team >= 0 && team < std::ssize(UIFoodbarList) ? UIFoodbarList[team].Get() : nullptr;
}

void BattleManager::UpdateFoodBar(int team) {
  UIHpBar* bar = IsNormalPlay() ? FoodBar(team) : nullptr;
  const Avatar* hero = bar ? HeroAvatarList[team].Get() : nullptr;
  if (!hero || hero->MaxFood <= 0) return;
  bar->SetFillAmount(hero->CurFood() / hero->MaxFood, hero->CurFoodRecover * CurFoodRecRate() / hero->MaxFood);
  bar->SetLabelNums(FloorToInt(hero->CurFood()), CeilToInt(hero->MaxFood));
}

void BattleManager::AddCollect(int product_id, int count) {
  if (product_id != CommonManager::ExpWaterProductID || RemainSoulCount <= 0) {
    m_cur_collections[product_id] += count;
    return;
  }
  if (CurSoulCount >= RemainSoulCount) return;  // more have been on their way than it pays
  CurSoulCount = std::min(CurSoulCount + count, RemainSoulCount);
  SetText(UILabelCollection, CurSoulCount);
  if (UISpriteCollection) EffectManager::CreateEffect(PrefabEffectCollect, &UISpriteCollection->Object());
}

bool BattleManager::UseSoul(int team, int food) {
  if (CurSoulCount < food) return false;
  CurSoulCount -= food;
  if (team == 0) SetText(UILabelCollection, CurSoulCount);
  return true;
}

void BattleManager::AddRewardWoods(int count) {
  m_total_reward_woods += count;
  SetShown(WoodsRoot, m_total_reward_woods > 0);
  SetText(UILabelWoods, m_total_reward_woods);
}

void BattleManager::ShowBufferShengShuiAddOne(int slot) {
  if (slot >= std::ssize(RootShengShuiList)) return;
  Ref<SceneObject>& sign = m_dic_ShengShui[slot];
  if (!sign) sign = PrefabShengShuiJiaYi.Create(RootShengShuiList[slot].Get());
  if (!sign) return;
  for (Tween* each : sign->AllBelow<Tween>()) each->Restart();
}

// --- the player's hero ---

void BattleManager::ShowSkillsOf(Avatar& hero) {
  const int team = hero.Team == 0 ? 0 : 1;
  if (HeroAvatarList[team].Get() != &hero) return;
  ClearSkillButtonList(team);
  InitialSkillList(hero);
}

void BattleManager::OnHeroPressSkillTarget(Vec2 point) {
  if (HeroAvatarList[0] && HeroAvatarList[0]->CastSkill(m_cur_sel_skill_id, point.x, false)) m_cur_sel_skill_id = -1;
}

void BattleManager::OnHeroLRPress(bool press, MoveDirection direction) {
  Avatar* hero = HeroAvatarList[0].Get();
  if (!hero || !IsNormalPlay()) return;
  if (press) SetAutoBattleHero(false);  // before the first step, which it would stop
  hero->ChangeMoveState(press, direction);
  TryUpdateBindingCamera(hero, true, 0.3f);
}

void BattleManager::OnHeroCtrlStateChanged(MoveDirection direction) {
  for (const MoveDirection each : {MoveDirection::Left, MoveDirection::Right}) {
    if (each != direction) OnHeroLRPress(false, each);
  }
  if (direction != MoveDirection::None) OnHeroLRPress(true, direction);
}

void BattleManager::StopHero() {
  if (!HeroAvatarList[0] || !ShowHero) return;
  HeroAvatarList[0]->ChangeMoveState(false, MoveDirection::Left);
  HeroAvatarList[0]->ChangeMoveState(false, MoveDirection::Right);
}

void BattleManager::OnHeroHPChanged(GameBehaviour& hero) {
  constexpr float LowestInFirstBattle = 0.3f;  // which cannot be lost
  constexpr Color RedGlow{0.4f, 0.08f, 0.02f, 0};
  const float rate = hero.CurHP() / hero.MaxHP;
  const bool is_in_danger = rate < Common::Instance->HeroDangerRate;
  MeshColor* look = hero.CurMeshColor();
  if (is_in_danger != std::exchange(m_is_in_danger[hero.Team == 0 ? 0 : 1], is_in_danger) && look) {
    is_in_danger ? look->StartFlash(MeshColor::BlendMode::Plus, {}, RedGlow, 1, 0) : look->StopFlash();
  }
  if (!m_is_first_battle || hero.Team != 0 || rate >= LowestInFirstBattle) return;
  SetFinishStars(AllStars);
  GameOver();
}

void BattleManager::OnAvatarChangeRageState(Avatar& hero, bool to_rage) {
  if (hero.Team != 0) return;
  constexpr Color Red{1, 0, 0, 1}, Black{0, 0, 0, 1};
  if (to_rage) {
    WorldManager::Instance->ChangeColorFilterEffect(Red, Black, Black, 0.75f, 0, 0, 0);
    if (!hero.Get<PlainColors>()) hero.Object().Add<PlainColors>();  // he stays bright
    Common::PlaySound(AudioOnRage);
  } else {
    WorldManager::Instance->ResetColorFilterEffect();
  }
  ShowSkillsOf(hero);
  SetShown(FighterBtnRoot, !to_rage);
}

// --- switches ---

void BattleManager::SetAutoBattleHero(bool on) {
  if (std::exchange(m_auto_battle_hero, on) == on) return;
  StopHero();
  if (ShowHero && HeroAvatarList[0]) HeroAvatarList[0]->SetAIFighter(on);
  ChangeDrapSceneState(on || !ShowHero);
  OnChangeAutoBattle(true, on);
}

void BattleManager::SetAutoBattleWarrior(bool on) {
  if (std::exchange(m_auto_battle_warrior, on) == on) return;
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

void BattleManager::ApplySpeed(float speed) {
  constexpr float Fastest = 4;
  Engine::TimeScale = speed >= 1 && speed <= Fastest && !IsWorldBoss() ? speed : 1;
  SetText(SpeedLabel, "X{0}", ToInt(Engine::TimeScale));
}

// A hero on the field gives up his life, and the next one comes.
void BattleManager::OnClickQuit() {
  if (!ShowHero) return DoQuit();
  if (HeroAvatarList[0]) HeroAvatarList[0]->RemoveAvatar(false);
}
