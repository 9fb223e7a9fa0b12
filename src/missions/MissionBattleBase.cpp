#include "missions/MissionBattleBase.h"

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "missions/guide/UIHelpIndicator.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Camera.h"
#include "scene/avatars/Avatar.h"

COMPONENT(MissionBattleBase)

void MissionBattleBase::Created() {
  MissionBase::Created();
  Listen(BattleManager::OnChangeBattleStatus, [this](BattleStage stage) {
    if (stage == BattleStage::Over && IsOpen()) Object().Destroy();
  });
}

void MissionBattleBase::Destroyed() {
  MissionBase::Destroyed();
  StopPointing();
  if (MyInst && MissionInfo::GetInst(MyInst->ID) == MyInst) MissionInfo::RemoveInst(*MyInst, false);
}

void MissionBattleBase::StartIndicator(bool show_warning, bool force_indicator) {
  if (DelayTime <= 0) return MissionBase::StartIndicator(show_warning, force_indicator);
  After(DelayTime, [=, this] { MissionBase::StartIndicator(show_warning, force_indicator); });
}

Avatar* MissionBattleBase::OwnHero() {
  return BattleManager::Instance ? BattleManager::Instance->HeroAvatarList[0].Get() : nullptr;
}

bool MissionBattleBase::IsPointing() const {
  const UIHelpIndicator* hand = m_pointed ? Common::CurIndicator() : nullptr;
  return hand && hand->MyUITarget == m_pointed;
}

bool MissionBattleBase::PointWithWords(Button* button, std::string_view key) {
  UIHelpIndicator* hand = Common::ShowUIPointer(button, true, {}, FullMask);
  if (!hand) return false;
  m_pointed = button;
  Run(PointAgainAfter(hand));
  if (key.empty()) return true;
  // Beside the button in the tree, or it would be touched as a part of it; and above the hand.
  constexpr float HandsHeight = 48;
  const bool is_at_right_edge = Camera::ToPixels(button->Object().WorldPosition()).x > 0.7f * Screen::Pixels().x;
  const Anchor tail = is_at_right_edge ? Anchor::BottomRight : Anchor::BottomLeft;
  SceneObject* tips = Common::ShowWordsTips(&button->Object(), Texts::Get(key), tail, false);
  if (!tips) return true;
  tips->SetParent(button->Object().Parent(), KeepPlace::InWorld);
  tips->Position.y += HandsHeight;
  Run(HideWithHand(*tips));
  return true;
}

// The words lie above all panels.
Routine MissionBattleBase::HideWithHand(Ref<SceneObject> words) {
  for (; words; co_await NextFrame()) {
    const UIHelpIndicator* hand = Common::CurIndicator();
    words->Show(hand && hand->IsSeen());
  }
}

Routine MissionBattleBase::PointAgainAfter(Ref<UIHelpIndicator> hand) {
  constexpr float Patience = 2;
  while (hand) co_await NextFrame();
  co_await Seconds(Patience);
  if (m_pointed && IsOpen() && !Common::CurIndicator()) UpdateIndicator();
}

void MissionBattleBase::StopPointing() {
  if (!m_pointed) return;
  Common::CloseWordsTips();
  if (IsPointing()) Common::CloseUIPointer();
  m_pointed = nullptr;
}
