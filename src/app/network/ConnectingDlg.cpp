#include "app/network/ConnectingDlg.h"

COMPONENT(ConnectingDlg)

void ConnectingDlg::Create(const std::string& tips) {
  constexpr float Margins = 100, WidthWithoutText = 320;
  if (!tips.empty()) SetText(UILabelTips, tips);
  if (UISpriteBG)
    UISpriteBG->SetWidth(UILabelTips ? static_cast<float>(UILabelTips->Width()) + Margins : WidthWithoutText);
}
