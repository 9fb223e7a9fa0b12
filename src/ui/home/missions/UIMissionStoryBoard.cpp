/*
 * Keeps one line of text in step with one story mission. Events from the mission classes and the
 * loading of the home choose the mission, and ShowMission alone stores it and shows or hides the
 * whole object. Masks switch only the widgets, so both kinds of hiding work independently.
 * UIMissionButton shares no state with this.
 */
#include "ui/home/missions/UIMissionStoryBoard.h"

#include "app/Common.h"
#include "app/panels/UIBaseMask.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "world/HomeManager.h"

COMPONENT(UIMissionStoryBoard)
COMPONENT(UIMissionButton)

namespace {

MissionBase* FirstStory() {
  if (!MissionManager::Instance) return nullptr;
  for (const Ref<MissionBase>& each : MissionManager::Instance->CurMissionList) {
    if (each && each->MyType() == MissionType::Story) return each.Get();
  }
  return nullptr;
}

}  // namespace

// Shows the name of each new story mission until it is finished.
void UIMissionStoryBoard::Created() {
  Listen(UIBaseMask::OnMaskOpened, [this](bool is_covered) { SetVisible(!is_covered); });
  Listen(HomeManager::OnHomeLoadTribeFinish, &UIMissionStoryBoard::Initial);  // looks for a story mission
  Listen(MissionManager::OnMissionCreate, [this](MissionBase& mission) {
    if (mission.MyType() == MissionType::Story) ShowMission(&mission);
  });
  Listen(MissionBase::OnMissionFinished, [this](MissionBase& mission) {
    // Other missions may finish without effect. The next story mission appears through
    // OnMissionCreate or Initial.
    if (&mission == MyMission.Get()) ShowMission(nullptr);
  });
  ShowMission(nullptr);  // hides the board
}

// Passing the current mission again is useful, because ShowMission then repeats the tribe check.
void UIMissionStoryBoard::Initial() { ShowMission(MyMission ? MyMission.Get() : FirstStory()); }

void UIMissionStoryBoard::ShowMission(MissionBase* mission) {
  constexpr float Margins = 40;
  MyMission = mission;
  // MyMission stays set even if the tribe check hides the object, so a later Initial can show it.
  Object().Show(mission && Common::CheckCurrentMyTribe());
  if (!mission || !UILabelInfo) return;
  UILabelInfo->SetText(mission->MyInst->MyName());
  // Must follow SetText, so that the width belongs to the new name: a label 200 wide gives a
  // background of 240.
  if (UISpriteBG) UISpriteBG->SetWidth(static_cast<float>(UILabelInfo->Width()) + Margins);
}

// Shows or hides the widgets, but not the whole object: ShowMission does that, depending on whether there is a mission.
void UIMissionStoryBoard::SetVisible(bool visible) {
  for (Widget* each :
       std::initializer_list<Widget*>{UILabelInfo.Get(), UISpriteBG.Get(), UISpriteBorder.Get(), UISpriteIcon.Get()}) {
    if (each) each->SetOn(visible);
  }
}

void UIMissionStoryBoard::OnClickBoard() {
  if (!MyMission || !MyMission->IsOpen()) return;
  MyMission->StartIndicator(/*show_warning=*/false, /*force_indicator=*/true);
}

// --- UIMissionButton ---

void UIMissionButton::Start() { Listen(MissionManager::OnMissionInsert, &UIMissionButton::OnMissionInsert); }

void UIMissionButton::OnMissionInsert() {
  // Removes the object of an animation that is still running, so that there is at most one.
  CloseMissionItem();
  m_cur_mission_obj = PrefabMissionItem.Create(&Object());
  if (!m_cur_mission_obj) return;
  ListenOnce(TweenScale::Begin(*m_cur_mission_obj, 0.2f, {0, 1, 1}, {1, 1, 1}).OnEnd,
             &UIMissionButton::CloseMissionItem);
}

void UIMissionButton::CloseMissionItem() {
  // Empties the field before destroying the object, so a repeated call does nothing.
  if (m_cur_mission_obj) std::exchange(m_cur_mission_obj, {})->Destroy();
}
