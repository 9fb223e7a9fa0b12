#include "ui/battle/hud/BattleCounters.h"

#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "world/WorldManager.h"

COMPONENT(UIBattleInfo)
COMPONENT(UIBattleTopBar)

void UIBattleInfo::Created() {
  Listen(TribeInfo::OnTribeMoneyChange, [this](int id, int nums, bool is_add) { OnChange(m_money, id, nums, is_add); });
  Listen(TribeInfo::OnTribeWoodsChange, [this](int id, int nums, bool is_add) { OnChange(m_woods, id, nums, is_add); });
  Listen(BattleManager::OnBattleInfoUpdated, &UIBattleInfo::UpdateStars);
  for (const Ref<Sprite>& star : StarList) SetColor(star, {0, 0, 0, 0.5f});
}

// The player's tribe has gained money or wood: lets the counter roll to its new value. Losses are not shown.
void UIBattleInfo::OnChange(Counter& counter, int tribe_inst_id, int nums, bool is_add) {
  if (!is_add || tribe_inst_id != AccountInfo::TribeInstID) return;
  counter = {counter.To, AddSaturating(counter.To, nums)};
  m_float_tick_time = 0;
}

// Lets the counters for money and wood roll on until they show their new values.
void UIBattleInfo::Step(float seconds) {
  const bool is_rolling = m_float_tick_time >= 0;
  if (!is_rolling) return;
  m_float_tick_time += seconds;
  const float progress = m_float_tick_time / TotalFloatTime;
  if (progress > 1) {
    m_float_tick_time = -1;  // stops
    m_money.From = m_money.To;
    m_woods.From = m_woods.To;
  }
  m_money.Show(UILabelMoney, TweenScaleMoney, std::min(progress, 1.0f));
  m_woods.Show(UILabelWoods, TweenScaleWoods, std::min(progress, 1.0f));
}

// Shows the number while it rolls: a progress of 0 is the old value, 1 the new one. The label pulses until the new
// value is reached.
void UIBattleInfo::Counter::Show(const Ref<Label>& label, const Ref<TweenScale>& pulse, float progress) const {
  SetShown(label, To > 0);  // hidden until the player gains something
  SetText(label, From + FloorToInt(progress * static_cast<float>(To - From)));
  if (!pulse) return;
  if (From == To) {  // Step sets them equal at the end
    pulse->Reset();
    pulse->Stop();
  } else if (!pulse->IsPlaying()) {
    pulse->Restart();
  }
}

void UIBattleInfo::UpdateStars() {
  const int stars = BattleManager::Instance ? BattleManager::Instance->FinishStars() : 0;
  for (int i = m_cur_star_count; i < std::min<int>(stars, std::ssize(StarList)); ++i) {
    SetColor(StarList[i], Palette::White);
    if (Tween* pop = StarList[i]->Get<TweenScale>()) pop->Restart();
  }
  m_cur_star_count = stars;
}

// The player's own bar is green, the enemy's is red. In the replay of an attack on his tribe, the player is the
// defender.
void UIBattleTopBar::Start() {
  const bool is_player_attacking = BattleManager::IsPlayersTeam(AttackingTeam);
  SetColor(UISpriteFriendBar, is_player_attacking ? Palette::Leaf : Palette::Coral);
  SetColor(UISpriteMonsterBar, is_player_attacking ? Palette::Coral : Palette::Leaf);
}

// Shows how far the foremost unit of each team has advanced.
void UIBattleTopBar::Step(float) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || !WorldManager::Instance || !UISpriteFriendBar || !UISpriteMonsterBar) return;
  const float length = WorldManager::Instance->MovementLength();
  const float friends = 1 - Fraction(battle->NearestFriendsDist, length);
  const float room_before_monsters = Fraction(battle->NearestMonsterDist, length);
  UISpriteMonsterBar->SetFill(1 - room_before_monsters);
  UISpriteFriendBar->SetFill(std::min(friends, room_before_monsters));  // so that the bars do not overlap
}
