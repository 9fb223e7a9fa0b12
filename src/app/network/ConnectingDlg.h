#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// Covers the screen while at least one component waits for a server, and says what the game is waiting for. See
// CommonNetwork::ShowConnecting. If the connection stays lost, a button leads back to the login.
//
// Most of a battle needs no server. During a battle the dialog covers the screen only if the battle itself waits, such
// as for the reply to its report. Otherwise only a lost connection is shown, by a small note.
class ConnectingDlg : public Component {
 public:
  // Adds a component that waits for a server. The dialog stays open at least until the component is removed or
  // destroyed. `tips` says what the component waits for. `at_stake` says what the player would lose if he returned to
  // the login now; this text is shown only while the connection is lost.
  void AddAsker(Component& asker, const std::string& tips, const std::string& at_stake);
  void RemoveAsker(const Component& asker);

 private:
  struct Asker {
    Ref<Component> Who;
    std::string Tips, AtStake;
  };

  void Step(float seconds) override;
  bool HasAsker(const Component& asker) const;
  bool IsConnectionLost() const;
  void Update();
  const std::string& TextForPlayer() const;
  void PlaceNote();
  void ShowButtonToLogin();
  void OnClickReturnLogin();

  std::vector<Asker> m_askers;  // the components that wait for a server
  float m_lost_for = 0;         // seconds for which the screen was covered because of a lost connection
  Ref<SceneObject> Cover, Note;
  Ref<Label> UILabelTips;
  Ref<Sprite> UISpriteBG;
  Ref<Button> UIBtnReturnLogin;
  FIELDS(ConnectingDlg, Cover, Note, UILabelTips, UISpriteBG, UIBtnReturnLogin)
  OPERATIONS(ConnectingDlg, OnClickReturnLogin)
};
