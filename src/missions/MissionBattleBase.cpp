#include "missions/MissionBattleBase.h"

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/base/Teams.h"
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
  return BattleManager::Instance ? BattleManager::Instance->HeroAvatarList[AttackingTeam].Get() : nullptr;
}

bool MissionBattleBase::IsPointing() const {
  const UIHelpIndicator* hand = m_pointed ? Common::CurIndicator() : nullptr;
  return hand && hand->MyUITarget == m_pointed;
}

// Points the guide hand at a button. If `key` is not empty, also explains the button in a speech bubble. Returns false
// if no hand is shown.
bool MissionBattleBase::PointWithWords(Button* button, std::string_view key) {
  UIHelpIndicator* hand = Common::ShowUIPointer(button, {.Mask = FullMask});
  if (!hand) return false;
  m_pointed = button;
  Run(PointAgainAfter(hand));
  if (!key.empty()) ShowWordsAbove(*button, Texts::Get(key));
  return true;
}

// Shows a speech bubble above a button, with room for the guide hand between them.
void MissionBattleBase::ShowWordsAbove(Button& button, const std::string& words) {
  constexpr float HeightOfHand = 48;  // in UI units
  const bool is_at_right_edge = Camera::ToPixels(button.Object().WorldPosition()).x > 0.7f * Screen::Pixels().x;
  const Anchor tail = is_at_right_edge ? Anchor::BottomRight : Anchor::BottomLeft;
  SceneObject* bubble = Common::ShowWordsTips(&button.Object(), words, tail, /*show_mask=*/false);
  if (!bubble) return;
  bubble->SetParent(button.Object().Parent(), KeepPlace::InWorld);  // a child could enlarge the button's touch area
  bubble->Position.y += HeightOfHand;
  Run(HideWithHand(*bubble));
}

// Hides the speech bubble while the guide hand is hidden. Otherwise the bubble could be drawn above an open panel.
Routine MissionBattleBase::HideWithHand(Ref<SceneObject> words) {
  for (; words; co_await NextFrame()) {
    const UIHelpIndicator* hand = Common::CurIndicator();
    words->Show(hand && hand->IsSeen());
  }
}

// Two seconds after the hand has disappeared, for example after a tap, guides the player again if the mission is still
// open.
Routine MissionBattleBase::PointAgainAfter(Ref<UIHelpIndicator> hand) {
  constexpr float Pause = 2;
  while (hand) co_await NextFrame();
  co_await Seconds(Pause);
  if (m_pointed && IsOpen() && !Common::CurIndicator()) UpdateIndicator();
}

void MissionBattleBase::StopPointing() {
  if (!m_pointed) return;
  Common::CloseWordsTips();
  if (IsPointing()) Common::CloseUIPointer();
  m_pointed = nullptr;
}
