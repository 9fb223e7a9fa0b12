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

// Opens the curtain over the scene.
void GamePrepare::Created() {
  SceneController::Created();
  Common::LoadTablesIfNeeded();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed))
    curtain->AnimatedClearWindow();
}

// Fills the cards, and waits for the reply to the request that creates the chief. If that fails, the player can try
// again.
void GamePrepare::Start() {
  constexpr int LongestName = 6, ShortestName = 2;
  Listen(AvatarMessages::OnRecruitAvatarInstData, [this](bool is_confirmed) {
    const bool has_entered = TryEnterGame();
    if (has_entered || !is_confirmed) return;  // a refusal also raises OnRequestFailed
    Warn("RefusedByServer");
    ReloadTribe();
  });
  Listen(RecordEvents::OnGetTribeInstData, [this] { TryEnterGame(); });
  // If the server has created a new tribe, opens the scene with which a new tribe begins.
  Listen(TribeMessages::OnCreateTribeInstData,
         [](TribeInst& tribe) { CommonNetwork::Instance->DoFinishGetTribeData(tribe); });
  Listen(Requests::OnRequestFailed, [this](NetProtocol request) {
    if (request == NetProtocol::EVENT_MGS_CREATE_ROLEINST) ReloadTribe();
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

// Shows a walking avatar on the card. The first card that is filled gets selected. Hides the card if the tables have no
// such avatar.
void GamePrepare::FillCard(UIAvatarItem& card, int proto_id) {
  AvatarInst* candidate = AvatarInfo::GenerateTemporary(proto_id);
  card.Object().Show(candidate != nullptr);
  if (!candidate) return;
  m_candidates.emplace_back(candidate);
  card.Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, candidate);
  if (card.MyAvatar()) card.MyAvatar()->CurActStateMachine.ChangeState(WalkState);
  if (card.UIBtnMsgClick) ReplaceListeners(card.UIBtnMsgClick->OnClick, [this, &card] { SelectAvatar(card); });
  if (m_avatar_id == 0) SelectAvatar(card);
}

// Marks the card, and shows its avatar on the large card. If the player has not typed a name yet, suggests one that
// suits the avatar's sex.
void GamePrepare::SelectAvatar(UIAvatarItem& card) {
  m_avatar_id = card.MyInst->ProtoID;
  MoveMarkerTo(card.Object());
  for (const Ref<UIAvatarItem>& each : AvatarList) {
    // All other cards become smaller.
    if (TweenScale* shrinking = each ? each->Get<TweenScale>() : nullptr) shrinking->Play(each.Get() != &card);
  }
  if (SelectedAvatar) SelectedAvatar->Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, card.MyInst);
  if (auto* names = NameInputDlg ? NameInputDlg->Get<UIInputDlgRandomName>() : nullptr) {
    names->OnBtnChooseHero(card.MyInst->MyData()->MySex());
  }
}

// The marker glides from the last card to this one.
void GamePrepare::MoveMarkerTo(SceneObject& card) {
  const Vec3 last_position = (m_select_effect ? m_select_effect->Object() : card).WorldPosition();
  if (m_select_effect) m_select_effect->RemoveEffect();
  m_select_effect = EffectManager::CreateEffect(PrefabEffectSelect, &card, last_position, /*is_loc=*/false);
  if (m_select_effect) Spring::Begin(m_select_effect->Object(), {}, 10);
}

// Asks the server to create the chief, unless such a request is pending.
void GamePrepare::OnClickContinue() {
  if (!NameInputDlg || m_avatar_id == 0 || m_creation) return;
  const std::string name = NameInputDlg->GetInputString();
  if (name.empty()) return;
  m_creation = AvatarMessages::SubmitCreateRole(m_avatar_id, AccountInfo::TribeInstID, /*default_grade=*/1, name);
  if (!m_creation) return;
  SetEnabled(UIBtnContinue, false);
  CommonNetwork::ShowConnecting(*this);
}

void GamePrepare::StopWaiting() {
  SetEnabled(UIBtnContinue, true);
  CommonNetwork::CloseConnecting(*this);
}

// Called after a failed request. The server may have created the chief all the same, if only the reply was lost or
// damaged. So this requests the tribe: if it has a chief when it arrives, the game begins.
void GamePrepare::ReloadTribe() {
  StopWaiting();
  TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID);
}

// If the tribe has a chief, names the tribe after him and loads the next scene. Returns false if there is no chief yet.
bool GamePrepare::TryEnterGame() {
  TribeInst* tribe = ShownTribe();
  const AvatarInst* chief = tribe ? tribe->MasterAvatarInst() : nullptr;
  if (!chief) return false;
  StopWaiting();
  std::string name = chief->Name;
  tribe->ChangeName(name, /*force=*/true);
  SceneChange::LoadScene(NextSceneName);
  return true;
}
