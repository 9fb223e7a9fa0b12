#pragma once

#include <string>
#include <vector>

#include "data/rows/AvatarRows.h"
#include "platform/ui/Ui.h"

// Suggests random names in an input dialog. Each name is put together from two parts.
class UIInputDlgRandomName : public Component {
 public:
  bool AutoRandom = true;  // suggests a name as soon as the dialog opens, without a tap on the button

  void OnBtnRandomClick();
  void OnBtnChooseHero(SexType sex);

 private:
  void Created() override;
  void Start() override;
  void LoadNames();
  void OnNameInput() {
    if (!m_is_suggesting) m_has_player_typed = true;
  }

  std::vector<std::string> _firstNameList, _maleNameList, _femaleNameList;
  SexType _curSexType = SexType::Male;
  bool m_is_suggesting = false;     // this component is putting a name into the field
  bool m_has_player_typed = false;  // the player has typed a name, which stays when he chooses another hero

  Ref<TextInput> NameLabel;
  Ref<Button> BtnRandom;
  FIELDS(UIInputDlgRandomName, AutoRandom, NameLabel, BtnRandom)
  OPERATIONS(UIInputDlgRandomName, OnBtnRandomClick)
};
