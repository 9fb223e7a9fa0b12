#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/InputDlg.h"
#include "battle/BattleInfo.h"
#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/AvatarMessages.h"

// Lets a new player create his chief. If the server refuses the request, the player has to try again.
class MissionCreateMaster : public GuidedMission {
  void Created() override {
    GuidedMission::Created();
    Listen(AvatarMessages::OnRecruitAvatarInstData, &MissionCreateMaster::OnRecruitAvatarInstData);
    Listen(Requests::OnRequestFailed, [this](NetProtocol request) {
      if (request == NetProtocol::EVENT_MGS_CREATE_ROLEINST) AskAgain();
    });
  }

  void Create(MissionInst& inst) override {
    GuidedMission::Create(inst);
    if (MyTribe->MasterAvatarInst()) DoMissionAction(1);
  }

  void UpdateIndicator() override {
    // The chief may exist already, for example if the server's reply was lost.
    if (MyTribe->MasterAvatarInst()) DoMissionAction(1);
    if (!IsOpen() || m_dialog || Common::Instance->CurGameState() != Common::GameState::Home) return;
    GuidedMission::UpdateIndicator();
    m_dialog = UIManager::ShowCreateTribeMaster();
    if (m_dialog) m_dialog->HideCloseButton();
  }

  void OnRecruitAvatarInstData(bool ret, AvatarInst* avatar) {
    if (!ret) return AskAgain();
    if (!avatar || avatar != MyTribe->MasterAvatarInst() || !IsOpen()) return;
    std::string name = avatar->Name;
    MyTribe->ChangeName(name, true);
    DoMissionAction(1);
  }

  // Normally the player has won the first battle before he creates the chief. If the server knows of no victory, he
  // fights it again.
  void DoFinishMission() override {
    GuidedMission::DoFinishMission();
    if (!CommonNetwork::HasWonFirstBattle(*MyTribe)) BattleInfo::Instance().BeginTask(CommonManager::FirstTaskProtoID);
  }

  void AskAgain() {
    if (IsOpen()) GuideIfPossible();
  }

  Ref<InputDlg> m_dialog;
};

COMPONENT(MissionCreateMaster)
