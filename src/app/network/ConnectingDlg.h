#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/ui/Ui.h"

// Covers the screen while somebody waits for a server, and says what the one who has waited longest waits for. It ends
// with the last of them. See CommonNetwork::ShowConnecting.
class ConnectingDlg : public Component {
 public:
  void AddAsker(Component& asker, const std::string& tips);
  void RemoveAsker(const Component& asker);

 private:
  void Step(float) override;
  void UpdateTips();

  std::vector<std::pair<Ref<Component>, std::string>> m_askers;
  Ref<Label> UILabelTips;
  Ref<Sprite> UISpriteBG;
  FIELDS(ConnectingDlg, UILabelTips, UISpriteBG)
};
