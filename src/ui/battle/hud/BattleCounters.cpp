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

void UIBattleInfo::OnChange(Counter& counter, int tribe_inst_id, int nums, bool is_add) {
  if (!is_add || tribe_inst_id != AccountInfo::TribeInstID) return;
  counter = {counter.To, AddSaturating(counter.To, nums)};
  m_float_tick_time = 0;
}

void UIBattleInfo::Step(float seconds) {
  if (m_float_tick_time < 0) return;
  m_float_tick_time += seconds;
  const float share = m_float_tick_time / TotalFloatTime;
  if (share > 1) {
    m_float_tick_time = -1;
    m_money.From = m_money.To;
    m_woods.From = m_woods.To;
  }
  m_money.Show(UILabelMoney, TweenScaleMoney, std::min(share, 1.0f));
  m_woods.Show(UILabelWoods, TweenScaleWoods, std::min(share, 1.0f));
}

// The share says how far the number has rolled: 0 shows the old value, 1 the new one. Its label pulses meanwhile.
void UIBattleInfo::Counter::Show(const Ref<Label>& label, const Ref<TweenScale>& pulse, float share) const {
  SetShown(label, To > 0);
  SetText(label, From + FloorToInt(share * static_cast<float>(To - From)));
  if (!pulse) return;
  if (From == To) {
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

void UIBattleTopBar::Start() {
  const bool attacks = BattleManager::IsPlayersTeam(0);
  SetColor(UISpriteFriendBar, attacks ? Palette::Leaf : Palette::Coral);
  SetColor(UISpriteMonsterBar, attacks ? Palette::Coral : Palette::Leaf);
}

void UIBattleTopBar::Step(float) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || !WorldManager::Instance || !UISpriteFriendBar || !UISpriteMonsterBar) return;
  const float length = WorldManager::Instance->MovementLength();
  const float friends = 1 - Fraction(battle->NearestFriendsDist, length);
  const float room_before_monsters = Fraction(battle->NearestMonsterDist, length);
  UISpriteMonsterBar->SetFill(1 - room_before_monsters);
  UISpriteFriendBar->SetFill(std::min(friends, room_before_monsters));  // so that the bars do not overlap
}
