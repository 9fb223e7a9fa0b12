#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// Covers the screen while somebody waits for a server, and says what for, in the words of the first who has any of his
// own. It ends with the last of them. See CommonNetwork::ShowConnecting. Who waits for a lost connection is soon
// offered the way out.
//
// A fight goes on without a server. There it only covers what its scene waits for, as the report or a hero's return,
// and a note that takes no touch tells that the connection is being found again.
class ConnectingDlg : public Component {
 public:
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
  const std::string& Words() const;
  void PlaceNote();
  void OfferWayOut();
  void OnClickReturnLogin();

  std::vector<Asker> m_askers;
  float m_lost_for = 0;  // seconds
  Ref<SceneObject> Cover, Note;
  Ref<Label> UILabelTips;
  Ref<Sprite> UISpriteBG;
  Ref<Button> UIBtnReturnLogin;
  FIELDS(ConnectingDlg, Cover, Note, UILabelTips, UISpriteBG, UIBtnReturnLogin)
  OPERATIONS(ConnectingDlg, OnClickReturnLogin)
};
