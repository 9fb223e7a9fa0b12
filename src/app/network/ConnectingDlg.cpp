#include "app/network/ConnectingDlg.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneController.h"
#include "platform/scene/Engine.h"

COMPONENT(ConnectingDlg)

ConnectingDlg* CommonNetwork::ShowConnecting(Component& asker, const std::string& tips, const std::string& at_stake) {
  if (!Instance || !Common::Instance) return nullptr;
  Ref<ConnectingDlg>& shown = Instance->m_connecting_obj;
  if (!shown || shown->IsDying()) shown = Instance->PrefabUIConnecting.Create(Common::Instance->UILayer());
  if (shown) shown->AddAsker(asker, tips, at_stake);
  return shown.Get();
}

void CommonNetwork::CloseConnecting(const Component& asker) {
  if (Instance && Instance->m_connecting_obj) Instance->m_connecting_obj->RemoveAsker(asker);
}

bool ConnectingDlg::HasAsker(const Component& asker) const {
  return std::ranges::any_of(m_askers, [&asker](const Asker& each) { return each.Who.Get() == &asker; });
}

void ConnectingDlg::AddAsker(Component& asker, const std::string& tips, const std::string& at_stake) {
  if (HasAsker(asker)) return;
  m_askers.push_back({asker, tips, at_stake});
  Update();
}

void ConnectingDlg::RemoveAsker(const Component& asker) {
  if (std::erase_if(m_askers, [&asker](const Asker& each) { return each.Who.Get() == &asker; }) > 0) Update();
}

// CommonNetwork asks for this dialog as long as the connection to the game server is lost.
bool ConnectingDlg::IsConnectionLost() const { return CommonNetwork::Instance && HasAsker(*CommonNetwork::Instance); }

// Offers to return to the login once the dialog for a lost connection has covered the screen for some seconds.
void ConnectingDlg::Step(float) {
  constexpr float TimeBeforeOffer = 5;  // seconds until the button to the login appears
  if (std::erase_if(m_askers, [](const Asker& each) { return !each.Who; }) > 0) Update();
  PlaceNote();
  if (!Cover || !Cover->IsShownSelf() || !IsConnectionLost() || m_lost_for >= TimeBeforeOffer) return;
  m_lost_for += Engine::RealFrameTime();
  if (m_lost_for >= TimeBeforeOffer) ShowButtonToLogin();
}

// Closes the dialog if no component waits for a server any more.
void ConnectingDlg::Update() {
  constexpr float Margins = 100;
  if (m_askers.empty()) return Object().Destroy();
  const SceneController& scene = *SceneController::Current;
  const bool is_scene_waiting = HasAsker(scene);
  const bool can_play_on = scene.IsBattle() && !is_scene_waiting;  // most of a battle needs no server
  SetShown(Cover, !can_play_on);
  SetShown(Note, can_play_on && IsConnectionLost());
  SetText(UILabelTips, TextForPlayer());
  if (UISpriteBG && UILabelTips) UISpriteBG->SetWidth(static_cast<float>(UILabelTips->Width()) + Margins);
}

// Chooses the text that matters most to the player, such as what he can lose if he quits the game now.
const std::string& ConnectingDlg::TextForPlayer() const {
  const auto at_stake = std::ranges::find_if(m_askers, [](const Asker& each) { return !each.AtStake.empty(); });
  if (at_stake != m_askers.end() && IsConnectionLost()) return at_stake->AtStake;
  const auto says_more =
      std::ranges::find_if(m_askers, [](const Asker& each) { return each.Tips != Texts::Get("Waiting"); });
  return (says_more == m_askers.end() ? m_askers.front() : *says_more).Tips;
}

// Places the note about a lost connection where the warnings of the battle appear.
void ConnectingDlg::PlaceNote() {
  constexpr float LineHeight = 44;
  if (!Note) return;
  Note->Position = SceneController::Current->PlaceOfWarnings();
  const bool is_in_upper_half = Note->Position.y > 0;
  if (is_in_upper_half) Note->Position.y += LineHeight;  // above the latest warning
}

void ConnectingDlg::ShowButtonToLogin() {
  constexpr float Height = 284;
  SetShown(UIBtnReturnLogin, true);
  if (UISpriteBG) UISpriteBG->SetHeight(Height);
}

void ConnectingDlg::OnClickReturnLogin() { CommonNetwork::Instance->ReturnToLogin(); }
