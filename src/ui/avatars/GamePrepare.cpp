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

// Opens the curtain that hides the scene.
void GamePrepare::Created() {
  SceneController::Created();
  Common::LoadTablesIfNeeded();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed))
    curtain->AnimatedClearWindow();
}

// Fills the cards of the avatars from which the player chooses his chief, and prepares the dialog in which he names the
// tribe and its chief.
void GamePrepare::Start() {
  ListenToReplies();
  if (NameInputDlg) PrepareNameDialog();
  for (std::size_t i = 0; i < AvatarList.size(); ++i) {
    const int proto_id = i < AvatarIDList.size() ? AvatarIDList[i] : 0;
    if (AvatarList[i]) FillCard(*AvatarList[i], proto_id);
  }
}

// Begins the game when the server has sent the new chief. If the chief could not be created, lets the player try again.
void GamePrepare::ListenToReplies() {
  Listen(AvatarMessages::OnRecruitAvatarInstData, [this](bool is_created) {
    const bool has_chief = TryEnterGame();
    if (has_chief || !is_created) return;  // if the server has refused, OnRequestFailed follows
    // The server has created an avatar, but the tribe still has no chief.
    Warn("RefusedByServer");
    ReloadTribe();  // also enables the button "continue", so that the player can try again
  });
  // If the request for a new chief has failed, ReloadTribe lets the player try again.
  Listen(Requests::OnRequestFailed, [this](NetProtocol request) {
    if (request == NetProtocol::EVENT_MGS_CREATE_ROLEINST) ReloadTribe();
  });
  // The tribe's data have arrived, for example those that ReloadTribe has requested. If the tribe has a chief now, the
  // game begins.
  Listen(RecordEvents::OnGetTribeInstData, [this] { TryEnterGame(); });
  // The server has created a new tribe. DoFinishGetTribeData opens the scene with which the game begins for this tribe.
  Listen(TribeMessages::OnCreateTribeInstData,
         [](TribeInst& tribe) { CommonNetwork::Instance->DoFinishGetTribeData(tribe); });
}

void GamePrepare::PrepareNameDialog() {
  constexpr int LongestName = 6, ShortestName = 2;
  NameInputDlg->Create({.Title = Texts::Get("InputYourTribeName"),
                        .Limit = LongestName,
                        .MinChar = ShortestName,
                        .Tips = FormatText(Texts::Get("NameLength"), ShortestName, LongestName),
                        .AutoRandom = true});
  Listen(NameInputDlg->OnDlgInput, [this] { OnClickContinue(); });
}

void GamePrepare::Destroyed() { m_candidates.clear(); }

// Shows a walking avatar on the card. The first card that is filled gets selected. Hides the card if the tables have no
// such avatar.
void GamePrepare::FillCard(UIAvatarItem& card, int proto_id) {
  AvatarInst* candidate = AvatarInfo::GenerateTemporary(proto_id);
  card.Object().Show(candidate != nullptr);
  if (!candidate) return;
  m_candidates.emplace_back(candidate);
  card.Create(candidate);
  if (card.MyAvatar()) card.MyAvatar()->CurActStateMachine.ChangeState(WalkState);
  if (card.UIBtnMsgClick) ReplaceListeners(card.UIBtnMsgClick->OnClick, [this, &card] { SelectAvatar(card); });
  const bool is_none_selected = m_avatar_id == 0;
  if (is_none_selected) SelectAvatar(card);
}

// Selects an avatar, and suggests a name that suits its sex, unless the player has typed one.
void GamePrepare::SelectAvatar(UIAvatarItem& card) {
  m_avatar_id = card.MyInst->ProtoID;
  MoveMarkerTo(card.Object());
  for (const Ref<UIAvatarItem>& each : AvatarList) {
    const bool is_selected = each.Get() == &card;
    if (TweenScale* shrinking = each ? each->Get<TweenScale>() : nullptr) shrinking->Play(/*forward=*/!is_selected);
  }
  if (SelectedAvatar) SelectedAvatar->Create(card.MyInst);
  auto* random_name = NameInputDlg ? NameInputDlg->Get<UIInputDlgRandomName>() : nullptr;
  if (random_name) random_name->OnBtnChooseHero(card.MyInst->MyData()->MySex());
}

// Lets the marker glide to the newly selected card.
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

// Enables the button "continue" again, and requests the tribe's data. If they contain a chief, the game begins.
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
  std::string name = chief->Name;           // a copy, because ChangeName may change it
  tribe->ChangeName(name, /*force=*/true);  // force: even if the player may not change the name any more
  SceneChange::LoadScene(NextSceneName);
  return true;
}
