#include "ui/battle/controls/BtnCreateFighterByFood.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "scene/avatars/Avatar.h"

COMPONENT(BtnCreateFighterByFood)

// Shows a warrior's picture, price and stars. Without a warrior (null), the card is empty.
void BtnCreateFighterByFood::Create(AvatarInst* inst, int slot) {
  MyInst = inst;
  MyPosition = slot;
  for (const Ref<Tween>& each : UITweenerUseList) each->Stop();  // DoAction starts them
  const AvatarData* row = inst ? inst->MyData() : nullptr;
  SetShown(UISpriteIcon, row != nullptr);
  SetText(UILabelCost, row ? std::to_string(inst->CurCost()) : "");
  ShowStars(StarList, row ? inst->Stars : 0);
  // Unused: no layout file contains these icons.
  for (std::size_t i = 0; i < UISpriteNumList.size(); ++i) {
    SetShown(UISpriteNumList[i], row && std::cmp_less(i, inst->ProducedCount));
  }
  if (!row) return;

  ID = row->ID;
  // A boss costs no food. The template of his card has no UILabelCost, so the card shows no price either.
  m_cost = IsBoss() ? 0 : inst->CurCost();
  Initial(row->Name, row->Icon);
  SetSprite(UISpriteBG, "BG_" + std::string(Common::GetColorDataByLevel(inst->Level).Name()));
  SetSprite(UISpriteCatalog, "Catalog" + std::string(row->MyCatalog().Name()));
  const SceneObject* figure = CommonNetwork::LoadResource(ResourceType::Avatar, row->PrefabName);
  const Avatar* warrior = figure ? figure->Get<Avatar>() : nullptr;
  if (warrior) m_click_audio = warrior->AudioOnSpawn;
}

bool BtnCreateFighterByFood::IsBoss() const { return MyInst && MyInst->Type == AvatarType::Boss; }

// Lets a new card slide into its slot.
void BtnCreateFighterByFood::SlideIn(const Vec3& from, const Vec3& to) {
  Object().Position = to;
  if (!TweenPositionCreate) return;
  m_pos_move_done = false;
  TweenPositionCreate->From = from;
  TweenPositionCreate->To = to;
  TweenPositionCreate->Restart();
  ListenOnce(TweenPositionCreate->OnEnd, [this] { m_pos_move_done = true; });
}

void BtnCreateFighterByFood::Step(float seconds) {
  BtnCreateIcon::Step(seconds);
  UpdateReady();
  if (m_pos_move_done) OnBtnEnabledForHuoYan(*this, Enable());
}

// Enables the card while the hero has enough food, and always in a replay. Otherwise a dark cover shows how much food
// is missing.
void BtnCreateFighterByFood::UpdateReady() {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || m_is_used_up) return;
  const Avatar* hero = battle->AttackingHero();
  const float food = hero ? hero->CurFood() : 0, cost = static_cast<float>(m_cost);
  const bool can_pay = hero && food >= cost;
  SetEnable(MyInst && (battle->IsReplay() || can_pay));
  if (UISpriteCover) UISpriteCover->SetFill(Enable() ? 0 : 1 - Fraction(food, cost));
}

bool BtnCreateFighterByFood::ShowsReadyEffect() const {
  return BattleManager::Instance && !BattleManager::Instance->AutoBattleWarrior();
}

void BtnCreateFighterByFood::ShowTips() {
  if (MyInst && MyInst->MyData()) CommonNetwork::ShowPopTips(MyInst->MyData()->Info, &Object(), {0, 80, 0});
}

// Sends the warrior or boss into the battle. Returns false if that is impossible.
bool BtnCreateFighterByFood::DoAction() {
  BattleManager* battle = BattleManager::Instance.Get();
  const bool can_act = battle && battle->IsNormalPlay() && battle->IsUndecided() && !m_is_used_up;
  if (!can_act || !SendOut(*battle)) return false;
  // In battles with heroes on the field, warriors' cards can be used again.
  const bool can_be_used_again = battle->ShowHero && !IsBoss();
  m_is_used_up = !can_be_used_again;
  Common::PlaySound(m_click_audio);
  if (UITweenerUseList.empty()) {  // no animation to wait for
    FinishAction();
    return true;
  }
  for (const Ref<Tween>& each : UITweenerUseList) each->Restart();
  ListenOnce(UITweenerUseList.front()->OnEnd, &BtnCreateFighterByFood::FinishAction);
  return true;
}

// Pays for the warrior or boss, and lets his units come into the field. Returns false if that is impossible.
bool BtnCreateFighterByFood::SendOut(BattleManager& battle) {
  if (!IsBoss()) return battle.TryCreateWarriorByResources(MyInst, {.CostsFood = true}) > 0;
  CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!combat || !combat->CallBoss(*MyInst)) return false;
  AvatarMessages::SubmitUseAvatarInstInBattle(combat->ID, combat->TribeInstID, MyInst->ID);
  return battle.TryCreateWarriorByResources(MyInst, {.IsBoss = true}) > 0;
}

void BtnCreateFighterByFood::FinishAction() {
  for (const Ref<Tween>& each : UITweenerUseList) each->Reset();
  OnBtnDoAction(*this, /*has_acted=*/true);
}
