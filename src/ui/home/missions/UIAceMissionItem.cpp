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
  m_icon.SetSprite(UISpriteIcon);
  if (!TweenScaleTips) return;
  TweenScaleTips->Reset();
  TweenScaleTips->Stop();
  SetShown(TweenScaleTips, false);
  Listen(TweenScaleTips->OnEnd, &UIAceMissionItem::OnTipsMoved);
}

// Shows the mission, with a badge if its CanAction is true.
void UIAceMissionItem::Create(UIAceMissionBoard& owner, MissionBase& mission) {
  m_owner = &owner;
  MyMission = &mission;
  Object().SetName("Ace" + std::to_string(mission.MyInst->ProtoID));
  // For missions of the tutorial and the story, the item keeps the portrait of the guide that is in its template.
  if (!mission.MyData()->IsNewbieAce()) m_icon.Show(mission);

  mission.CheckMissionCanAction();  // updates CanAction
  m_last_can_action = mission.CanAction;
  if (UINumsIcon) UINumsIcon->UpdateNums(mission.CanAction);
  ShowState(mission.IsOpen() ? AceState::New : AceState::Achieved);
  ListenTo(mission);
}

// Updates the item whenever the state of its mission changes.
void UIAceMissionItem::ListenTo(MissionBase& mission) {
  Listen(mission.OnTheMissionCanAction, &UIAceMissionItem::OnMissionCanAction);  // CanAction has changed
  Listen(mission.OnTheMissionAchieved, [this] { ShowState(AceState::Achieved); });
  // A new record from the server may say that the goal is not reached after all.
  Listen(RecordEvents::OnGetMissionInstData, [this](MissionInst& inst) {
    const bool was_corrected = m_cur_acestate == AceState::Achieved && MyMission->IsOpen();
    if (&inst == MyMission->MyInst && was_corrected) ShowState(AceState::New);
  });
  Listen(MissionBase::OnMissionStartIndicator, [this](MissionBase& guiding) {
    if (&guiding == MyMission.Get() && guiding.IsOpen()) ShowState(AceState::Doing);
  });
}

// Called when the mission's CanAction has changed.
void UIAceMissionItem::OnMissionCanAction() {
  const bool can_act = MyMission->CanAction;
  const bool has_become_possible = can_act && !m_last_can_action;
  m_last_can_action = can_act;
  if (UINumsIcon) UINumsIcon->UpdateNums(can_act);
  if (has_become_possible) m_owner->UpdateItemsPosition();
  if (MyMission->IsProcessing && MyMission->IsOpen()) ShowState(AceState::Doing);
}

// --- looks ---

// The item is purple while the reward can be claimed, and otherwise green. If the mission is new, an effect and a tip
// with the mission's name catch the player's eye.
void UIAceMissionItem::ShowState(AceState state) {
  if (state == m_cur_acestate) return;
  m_cur_acestate = state;
  const bool is_achieved = state == AceState::Achieved;
  if (UIBtnBG) UIBtnBG->SetNormalSprite(is_achieved ? "CyclePurple" : "CycleGreen");
  SetShown(UISpriteAchieved, is_achieved);

  // Tutorial and story missions keep the effect and the tip until their goal is reached.
  const bool is_tutorial_or_story = MyMission->MyData()->IsNewbieAce();
  const bool is_highlighted = state == AceState::New || (state == AceState::Doing && is_tutorial_or_story);
  ShowEffect(is_highlighted);
  SetTips(is_highlighted ? MyMission->MyInst->MyName() : "");
}

void UIAceMissionItem::ShowEffect(bool shown) {
  if (shown && !m_effect_point) m_effect_point = EffectManager::CreateEffect(PrefabEffectPoint, &Object());
  if (!shown && m_effect_point) std::exchange(m_effect_point, {})->RemoveEffect();
}

// --- the tip ---

// Sets the text of this item's tip. The tip opens as soon as the heads-up display, which contains the item, is visible.
// An empty text closes the tip.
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
  if (!TweenScaleTips || m_tips_closed) return;
  m_tips_closed = true;
  TweenScaleTips->PlayReverse();
}

// Called when the tip has opened or closed completely. An open tip closes after some seconds, except for tutorial and
// story missions.
void UIAceMissionItem::OnTipsMoved() {
  constexpr float TimeToRead = 8;
  if (m_tips_closed) return SetShown(TweenScaleTips, false);
  if (!MyMission->MyData()->IsNewbieAce()) m_wait_to_close = After(TimeToRead, &UIAceMissionItem::CloseTips);
}

// --- a tap ---

// Called when the player taps the item. If the mission has an opening dialog that he has not seen yet, shows it first.
void UIAceMissionItem::OnClickItem() {
  if (MyMission->ShowDialog(/*guide_afterwards=*/false)) {
    ListenOnce(MyMission->OnTheMissionDialogFinish, &UIAceMissionItem::DoClickItem);
  } else {
    DoClickItem();
  }
}

// Opens the details of the mission. A story mission has none: it begins, or a warning says why it cannot begin yet.
void UIAceMissionItem::DoClickItem() {
  const bool was_seen = MyMission->MyInst->MyStep() != MissionStep::None;
  if (!was_seen) MyMission->ChangeMissionStep(MissionStep::Dialog, /*skip=*/false);  // marks the mission as seen
  if (MyMission->MyType() == MissionType::Story) {
    MyMission->StartIndicator(/*show_warning=*/true, /*force_indicator=*/true);  // begins the mission
  } else {
    UIManager::ShowUIAceMissionContent(*MyMission);
  }
  m_owner->FocusOnItem(*this);
}
