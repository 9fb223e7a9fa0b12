#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// Covers the screen while the game waits for a server. In a battle, the screen stays free unless the battle itself has
// to wait.
class ConnectingDlg : public Component {
 public:
  // Shows `tips` while `asker` waits for a server. If the connection is lost, shows the warning `at_stake` instead,
  // unless it is empty.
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
