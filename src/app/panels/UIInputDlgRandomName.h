#pragma once

#include <string>
#include <vector>

#include "data/rows/AvatarRows.h"
#include "platform/ui/Ui.h"

// Offers names made of a first and a second part, until the player types one.
class UIInputDlgRandomName : public Component {
 public:
  bool AutoRandom = true;  // the first comes by itself

  void OnBtnRandomClick();
  void OnBtnChooseHero(SexType sex);

 private:
  void Created() override;
  void Start() override;
  void LoadNames();
  void OnNameInput() { m_has_input_change |= !m_random_change; }

  std::vector<std::string> _firstNameList, _maleNameList, _femaleNameList;
  SexType _curSexType = SexType::Male;
  bool m_random_change = false;     // it is not the player who types
  bool m_has_input_change = false;  // the player has typed

  Ref<TextInput> NameLabel;
  Ref<Button> BtnRandom;
  FIELDS(UIInputDlgRandomName, AutoRandom, NameLabel, BtnRandom)
  OPERATIONS(UIInputDlgRandomName, OnBtnRandomClick)
};
