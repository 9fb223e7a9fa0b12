// Missions about the tribe as a whole: its grade, its name and its friends. Also a mission whose goal is to finish
// another mission.

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/InputDlg.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "missions/MissionManager.h"
#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "ui/home/hud/UITribeInfo.h"

// Goal: reach a tribe grade.
class MissionTribeGrade : public GuidedMission {
 public:
  void Create(MissionInst& inst) override {
    GuidedMission::Create(inst);
    if (const AvatarInst* chief = MyTribe->MasterAvatarInst()) UpdateIconByAvatar(chief->ProtoID);
  }
  int Reached() const override { return MyTribe->Grade; }
  bool ShowsWay() const override { return false; }
};

// Goal: give the tribe a name. A name that the player has chosen before the mission counts, too.
class MissionTribeName : public GuidedMission {
 public:
  int Reached() const override { return MyTribe->ChangeNameCount > 0 ? 1 : 0; }

  void UpdateIndicator() override {
    if (TryPointBackToHome() || Common::Instance->CurGameState() != Common::GameState::Home) return;
    GuidedMission::UpdateIndicator();
    InputDlg* dialog = UIManager::ShowChangeTribeName(SuggestedName::Random);
    if (!dialog) return;
    dialog->HideCloseButton();
    Listen(dialog->OnDlgInput, [this](InputDlg&, const std::string& name) {
      // The player can also reach the goal by keeping the old name. That does not raise OnTribeNameChange, so it is
      // counted here.
      if (name == MyTribe->Name) CountUpTo(1);
    });
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(TribeInst::OnTribeNameChange, [this](TribeInst& tribe) {
      if (&tribe == MyTribe) DoMissionAction(1);
    });
  }
};

// Goal: have a number of fans. Fans are other tribes that follow the player's tribe.
class MissionFans : public GuidedMission {
 public:
  int Reached() const override { return static_cast<int>(MyTribe->FansInstList().size()); }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    CommonNetwork::BeginWarning(Texts::Get("HowToGetFans"), Palette::White);
    TryPoinToTribeButton("BtnFriend", /*point_to_left=*/true);
  }
};

// Goal: help other tribes a number of times. TargetID is the type of the calls for help that count, or 0 for all types.
class MissionHelpMe : public GuidedMission {
 public:
  void Create(MissionInst& inst) override {
    GuidedMission::Create(inst);
    if (OnlyFriend || !IsTarget(ShareType::IslandExplorer)) return;
    CountUpTo(MyType() == MissionType::Daily ? MyTribe->GetFinishHelpMeCountToday() : MyTribe->FinishHelpMeCountTotal);
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    const ShareType type(TargetID() == 0 ? ShareType::PortCarrier : TargetID());
    CanAction = std::ranges::any_of(SocialMessages::GetWorldShareInstList(type), [this](const ShareInst* call) {
      return call->TribeInstID != MyTribe->ID && call->MyState() == ShareState::Running;
    });
    GuidedMission::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    if (TryPointBackToHomeAtOnce() || !UITribeInfo::Instance) return;
    UIManager::ClearUIs();
    PointAt(UITribeInfo::Instance->UIButtonFriend);
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(SocialMessages::OnTryFinishShareInstData, [this](int share_inst_id, bool success) {
      const ShareInst* call = success ? ShareInfo::GetInst(share_inst_id) : nullptr;
      if (!call || !IsTarget(call->Type)) return;
      DoMissionAction(1);
      CheckMissionCanAction();
    });
  }

  // If true, only help during the mission counts, not earlier help. Despite the name, it does not matter who was
  // helped.
  bool OnlyFriend = false;

  FIELDS(MissionHelpMe, OnlyFriend)
};

// Goal: finish another mission, whose type is TargetID. If TaskID is set, the other mission must be about this task.
class MissionPointMission : public GuidedMission {
 public:
  void Create(MissionInst& inst) override {
    GuidedMission::Create(inst);
    const MissionBase* target = TargetMission();
    const TaskInst* task = TargetID() == MissionType::Task ? MyTribe->FindTaskInstByProtoID(MyData()->TaskID) : nullptr;
    if ((target && target->MyInst->MyStep() == MissionStep::Finished) || (task && task->FinishStars >= 1)) {
      DoMissionAction(1);
    }
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    TargetMission();
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(OnMissionFinished, [this](MissionBase& finished) {
      const bool is_target = m_target_mission ? m_target_mission.Get() == &finished : Fits(finished);
      if (is_target) DoMissionAction(1);
    });
  }

  bool Fits(const MissionBase& mission) const {
    if (TargetID() <= 0 || mission.MyType() != TargetID() || mission.MyInst->ParentInstID > 0) return false;
    return MyData()->TaskID == 0 || mission.TargetID() == MyData()->TaskID;
  }

  // Returns the mission that the player has to finish, or null if there is none now.
  MissionBase* TargetMission() {
    if (m_target_mission || !MissionManager::Instance) return m_target_mission.Get();
    for (const Ref<MissionBase>& each : MissionManager::Instance->CurMissionList) {
      if (!each || each.Get() == this || !Fits(*each)) continue;
      m_target_mission = each;
      return m_target_mission.Get();
    }
    return nullptr;
  }

  Ref<MissionBase> m_target_mission;
};

COMPONENT(MissionTribeGrade)
COMPONENT(MissionTribeName)
COMPONENT(MissionFans)
COMPONENT(MissionHelpMe)
COMPONENT(MissionPointMission)
