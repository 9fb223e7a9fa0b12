#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/ui/Ui.h"

// Covers the screen while somebody waits for a server, and says what the one who has waited longest waits for. It ends
// with the last of them. See CommonNetwork::ShowConnecting. Who waits for a lost connection is soon offered the way
// out.
class ConnectingDlg : public Component {
 public:
  void AddAsker(Component& asker, const std::string& tips);
  void RemoveAsker(const Component& asker);

 private:
  void Step(float seconds) override;
  bool HasAsker(const Component& asker) const;
  void UpdateTips();
  void OfferWayOut();
  void OnClickReturnLogin();

  std::vector<std::pair<Ref<Component>, std::string>> m_askers;
  float m_lost_for = 0;  // seconds
  Ref<Label> UILabelTips;
  Ref<Sprite> UISpriteBG;
  Ref<Button> UIBtnReturnLogin;
  FIELDS(ConnectingDlg, UILabelTips, UISpriteBG, UIBtnReturnLogin)
  OPERATIONS(ConnectingDlg, OnClickReturnLogin)
};
