#include "ui/avatars/GamePrepare.h"

#include "app/network/CommonNetwork.h"
#include "app/panels/InputDlg.h"
#include "app/panels/UIInputDlgRandomName.h"
#include "app/scenes/SceneChange.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(GamePrepare)

TribeInst* GamePrepare::ShownTribe() const { return AccountInfo::MyTribe(); }

void GamePrepare::Created() {
  SceneController::Created();
  Common::InitialLocalData();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed))
    curtain->AnimatedClearWindow();
}

void GamePrepare::Start() {
  constexpr int LongestName = 6, ShortestName = 2;
  Listen(AvatarMessages::OnRecruitAvatarInstData, [this](bool granted) {
    if (TryGoOn() || !granted) return;  // a request that is not granted fails, too
    Warn("RefusedByServer");
    LookForChief();
  });
  Listen(RecordEvents::OnGetTribeInstData, [this] { TryGoOn(); });
  Listen(TribeMessages::OnCreateTribeInstData,
         [](TribeInst& tribe) { CommonNetwork::Instance->DoFinishGetTribeData(tribe); });
  Listen(Requests::OnRequestFailed, [this](NetProtocol request) {
    if (request == NetProtocol::EVENT_MGS_CREATE_ROLEINST) LookForChief();
  });
  if (NameInputDlg) {
    NameInputDlg->Create({.Title = Texts::Get("InputYourTribeName"),
                          .Limit = LongestName,
                          .MinChar = ShortestName,
                          .Tips = FormatText(Texts::Get("NameLength"), ShortestName, LongestName),
                          .AutoRandom = true});
    Listen(NameInputDlg->OnDlgInput, [this] { OnClickContinue(); });
  }
  for (std::size_t i = 0; i < AvatarList.size(); ++i) {
    if (AvatarList[i]) FillCard(*AvatarList[i], i < AvatarIDList.size() ? AvatarIDList[i] : 0);
  }
}

void GamePrepare::Destroyed() { m_candidates.clear(); }

void GamePrepare::FillCard(UIAvatarItem& card, int proto_id) {
  AvatarInst* candidate = AvatarInfo::GenerateTemporary(proto_id);
  card.Object().Show(candidate != nullptr);
  if (!candidate) return;
  m_candidates.emplace_back(candidate);
  card.Create(nullptr, nullptr, candidate);
  if (card.MyAvatar()) card.MyAvatar()->CurActStateMachine.ChangeState(WalkState);
  if (card.UIBtnMsgClick) ReplaceListeners(card.UIBtnMsgClick->OnClick, [this, &card] { SelectAvatar(card); });
  if (m_avatar_id == 0) SelectAvatar(card);
}

void GamePrepare::SelectAvatar(UIAvatarItem& card) {
  m_avatar_id = card.MyInst->ProtoID;
  MoveMarkerTo(card.Object());
  for (const Ref<UIAvatarItem>& each : AvatarList) {
    if (TweenScale* shrinking = each ? each->Get<TweenScale>() : nullptr) shrinking->Play(each.Get() != &card);
  }
  if (SelectedAvatar) SelectedAvatar->Create(nullptr, nullptr, card.MyInst);
  if (auto* names = NameInputDlg ? NameInputDlg->Get<UIInputDlgRandomName>() : nullptr) {
    names->OnBtnChooseHero(card.MyInst->MyData()->MySex());
  }
}

void GamePrepare::MoveMarkerTo(SceneObject& card) {
  const Vec3 from = (m_select_effect ? m_select_effect->Object() : card).WorldPosition();
  if (m_select_effect) m_select_effect->RemoveEffect();
  m_select_effect = EffectManager::CreateEffect(PrefabEffectSelect, &card, from, false);
  if (m_select_effect) Spring::Begin(m_select_effect->Object(), {}, 10);
}

void GamePrepare::OnClickContinue() {
  if (!NameInputDlg || m_avatar_id == 0 || m_creation) return;
  const std::string name = NameInputDlg->GetInputString();
  if (name.empty()) return;
  m_creation = AvatarMessages::SubmitCreateRole(m_avatar_id, AccountInfo::TribeInstID, 1, name);
  if (!m_creation) return;
  SetEnabled(UIBtnContinue, false);
  CommonNetwork::ShowConnecting(*this);
}

void GamePrepare::StopWaiting() {
  SetEnabled(UIBtnContinue, true);
  CommonNetwork::CloseConnecting(*this);
}

// The server may have made the chief all the same: his record could not be read, or the answer was lost. Then he comes
// with the tribe.
void GamePrepare::LookForChief() {
  StopWaiting();
  TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID);
}

bool GamePrepare::TryGoOn() {
  TribeInst* tribe = ShownTribe();
  const AvatarInst* chief = tribe ? tribe->MasterAvatarInst() : nullptr;
  if (!chief) return false;
  StopWaiting();
  std::string name = chief->Name;
  tribe->ChangeName(name, true);
  SceneChange::LoadScene(NextSceneName);
  return true;
}
