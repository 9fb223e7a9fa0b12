#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"

class UIAvatarItem;
class UIOption;
class UIPromotionBtn;

// The player's profile: the chief, the numbers that describe the tribe, and buttons that open the options, return to
// the login, or quit the game.
class UIMyHeroInfo : public UIGameBehavier {
 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void Step(float seconds) override;

  void UpdateStatus();
  void OnClickOption();
  void OnClickChangeName();
  void OnClickReturnLogin();
  void OnClickQuit();

  Ref<UIPromotionBtn> UIBtnVipIcon;
  Ref<UIAvatarItem> MyAvatarItem;
  Ref<Sprite> UISpriteIconPower;
  Ref<Label> UILabelPower, UILabelStar, UILabelHomeGrade, UILabelWarriorGrade, UILabelPoint, UILabelRank;
  Ref<Button> UIBtnChangeName;
  // The panels of UIBtnReturnLogin and UIBtnQuit. Both buttons stay usable while the game waits for a server.
  std::vector<Ref<Panel>> WaysOut;

  Ref<UIOption> m_ui_option;

  OPTIONAL_FIELDS(UIMyHeroInfo, UIBtnVipIcon, MyAvatarItem, UISpriteIconPower, UILabelPower, UILabelStar,
                  UILabelHomeGrade, UILabelWarriorGrade, UILabelPoint, UILabelRank, UIBtnChangeName, WaysOut)
  OPERATIONS(UIMyHeroInfo, OnClickOption, OnClickChangeName, OnClickReturnLogin, OnClickQuit)
};
