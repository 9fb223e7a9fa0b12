#include "missions/MissionBattleBase.h"

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "missions/guide/UIHelpIndicator.h"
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

bool MissionBattleBase::PointWithWords(Button* button, std::string_view key) {
  if (!Common::ShowUIPointer(button, true, {}, FullMask)) return false;
  m_pointed = button;
  if (!key.empty()) Common::ShowWordsTips(&button->Object(), Texts::Get(key), Anchor::BottomLeft, false);
  return true;
}

void MissionBattleBase::StopPointing() {
  const Ref<Button> pointed = std::exchange(m_pointed, {});
  if (!pointed) return;
  Common::CloseWordsTips();
  UIHelpIndicator* hand = Common::CurIndicator();
  if (hand && hand->MyUITarget == pointed) hand->CloseUI();
}
