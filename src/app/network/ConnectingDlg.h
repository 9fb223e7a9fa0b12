#pragma once

#include <string>

#include "platform/ui/Ui.h"

// Covers the screen while the game waits for a server.
class ConnectingDlg : public Component {
 public:
  void Create(const std::string& tips);  // an empty text keeps that of the template

 private:
  Ref<Label> UILabelTips;
  Ref<Sprite> UISpriteBG;
  FIELDS(ConnectingDlg, UILabelTips, UISpriteBG)
};
