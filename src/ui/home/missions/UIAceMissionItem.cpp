#include "ui/home/missions/UIAceMissionItem.h"

#include "app/openers/MissionOpeners.h"
#include "app/widgets/UINums.h"
#include "missions/MissionBase.h"
#include "net/protocol/records/RecordEvents.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/missions/UIAceMissionBoard.h"

COMPONENT(UIAceMissionItem)

void UIAceMissionItem::Created() {
  m_icon.Take(UISpriteIcon);
  if (!TweenScaleTips) return;
  TweenScaleTips->Reset();
  TweenScaleTips->Stop();
  SetShown(TweenScaleTips, false);
  Listen(TweenScaleTips->OnEnd, &UIAceMissionItem::OnTipsMoved);
}

void UIAceMissionItem::Create(UIAceMissionBoard& owner, MissionBase& mission) {
  m_owner = &owner;
  MyMission = &mission;
  Object().SetName("Ace" + std::to_string(mission.MyInst->ProtoID));
  if (!mission.MyData()->IsNewbieAce()) m_icon.Show(mission);  // for those, the template's guide speaks

  mission.CheckMissionCanAction();
  m_last_can_action = mission.CanAction;
  if (UINumsIcon) UINumsIcon->UpdateNums(mission.CanAction);
  ChangeTipsState(mission.IsOpen() ? AceState::New : AceState::Achieved);

  Listen(mission.OnTheMissionCanAction, &UIAceMissionItem::OnMissionCanAction);
  Listen(mission.OnTheMissionAchieved, [this] { ChangeTipsState(AceState::Achieved); });
  Listen(RecordEvents::OnGetMissionInstData, [this](MissionInst& inst) {  // which may take the achievement back
    if (&inst == MyMission->MyInst && m_cur_acestate == AceState::Achieved && MyMission->IsOpen())
      ChangeTipsState(AceState::New);
  });
  Listen(MissionBase::OnMissionStartIndicator, [this](MissionBase& guiding) {
    if (&guiding == MyMission.Get() && guiding.IsOpen()) ChangeTipsState(AceState::Doing);
  });
}

void UIAceMissionItem::OnMissionCanAction() {
  const bool can_act = MyMission->CanAction;
  if (UINumsIcon) UINumsIcon->UpdateNums(can_act);
  if (!std::exchange(m_last_can_action, can_act) && can_act) m_owner->UpdateItemsPosition();
  if (MyMission->IsProcessing && MyMission->IsOpen()) ChangeTipsState(AceState::Doing);
}

// --- looks ---

void UIAceMissionItem::ChangeTipsState(AceState state) {
  if (std::exchange(m_cur_acestate, state) == state) return;
  const bool is_achieved = state == AceState::Achieved;
  const bool calls = state == AceState::New || (state == AceState::Doing && MyMission->MyData()->IsNewbieAce());
  if (UIBtnBG) UIBtnBG->SetNormalSprite(is_achieved ? "CyclePurple" : "CycleGreen");
  SetShown(UISpriteAchieved, is_achieved);
  ShowEffect(calls);
  SetTips(calls ? MyMission->MyInst->MyName() : "");
}

void UIAceMissionItem::ShowEffect(bool shown) {
  if (shown && !m_effect_point) m_effect_point = EffectManager::CreateEffect(PrefabEffectPoint, &Object());
  if (!shown && m_effect_point) std::exchange(m_effect_point, {})->RemoveEffect();
}

// --- the tip ---

void UIAceMissionItem::SetTips(const std::string& text) {
  constexpr float Margins = 44;
  m_wait_show_tips = !text.empty();
  m_wait_tick = 0;
  if (text.empty()) return CloseTips();
  SetText(UILabelTips, text);
  if (UISpriteTipsBG && UILabelTips) UISpriteTipsBG->SetWidth(static_cast<float>(UILabelTips->Width()) + Margins);
}

void UIAceMissionItem::Step(float seconds) {
  constexpr float Wait = 0.1f;
  if (!m_wait_show_tips || !UITribeInfo::Instance || !UITribeInfo::Instance->IsVisible()) return;
  m_wait_tick += seconds;
  if (m_wait_tick >= Wait) OpenTips();
}

void UIAceMissionItem::OpenTips() {
  m_wait_show_tips = false;
  if (!TweenScaleTips) return;
  m_tips_closed = false;
  SetShown(TweenScaleTips, true);
  TweenScaleTips->Restart();
}

void UIAceMissionItem::CloseTips() {
  m_wait_to_close.Cancel();
  if (TweenScaleTips && !std::exchange(m_tips_closed, true)) TweenScaleTips->PlayReverse();
}

void UIAceMissionItem::OnTipsMoved() {
  constexpr float TimeToRead = 8;
  if (m_tips_closed) return SetShown(TweenScaleTips, false);
  if (!MyMission->MyData()->IsNewbieAce()) m_wait_to_close = After(TimeToRead, &UIAceMissionItem::CloseTips);
}

// --- a tap ---

void UIAceMissionItem::OnClickItem() {
  if (MyMission->ShowDialog(false)) {
    ListenOnce(MyMission->OnTheMissionDialogFinish, &UIAceMissionItem::DoClickItem);
  } else {
    DoClickItem();
  }
}

void UIAceMissionItem::DoClickItem() {
  if (MyMission->MyInst->MyStep() == MissionStep::None) MyMission->ChangeMissionStep(MissionStep::Dialog, false);
  if (MyMission->MyType() == MissionType::Story) {
    MyMission->StartIndicator(true, true);
  } else {
    UIManager::ShowUIAceMissionContent(*MyMission);
  }
  m_owner->FocusOnItem(*this);
}
