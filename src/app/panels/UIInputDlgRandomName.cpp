#include "app/panels/UIInputDlgRandomName.h"

#include <algorithm>

#include "model/base/CommonManager.h"
#include "platform/base/Random.h"
#include "platform/storage/Resources.h"

COMPONENT(UIInputDlgRandomName)

namespace {

// Picks a random name. It is a rule of the game that the last of several names is never picked.
const std::string& PickName(Random& random, const std::vector<std::string>& names) {
  static const std::string no_name;
  if (names.empty()) return no_name;
  return names[static_cast<std::size_t>(random.Next(0, static_cast<int>(names.size()) - 1))];
}

}  // namespace

void UIInputDlgRandomName::Created() {
  LoadNames();
  SetShown(BtnRandom, !_firstNameList.empty());
  if (BtnRandom) ReplaceListeners(BtnRandom->OnClick, &UIInputDlgRandomName::OnBtnRandomClick);
}

void UIInputDlgRandomName::Start() {
  if (NameLabel) Listen(NameLabel->OnChange, &UIInputDlgRandomName::OnNameInput);
  if (AutoRandom) OnBtnRandomClick();
}

// Reads the parts of names. Each line has a first part, a second part for men, and a second part for women.
void UIInputDlgRandomName::LoadNames() {
  const std::string text = ReplaceAll(Resources::Text("Name").value_or(""), "\r", "");
  for (std::string_view line : Split(text, '\n')) {
    const std::vector<std::string_view> fields = Split(line, ',');
    const auto add_field = [&fields](std::size_t index, std::vector<std::string>& names) {
      if (index < fields.size() && !fields[index].empty()) names.emplace_back(fields[index]);
    };
    add_field(0, _firstNameList);
    add_field(1, _maleNameList);
    add_field(2, _femaleNameList);
  }
}

// Puts a new random name into the field, and selects it, so that the player can type another one at once.
void UIInputDlgRandomName::OnBtnRandomClick() {
  if (!NameLabel || _firstNameList.empty()) return;
  const DateTime now = CommonManager::CurDateTime();
  Random random(now.DayOfYear() * now.Millisecond());  // depends on the time, so a tap usually suggests another name
  const std::string& first_part = PickName(random, _firstNameList);
  const std::string& second_part = PickName(random, _curSexType == SexType::Male ? _maleNameList : _femaleNameList);
  m_is_suggesting = true;  // tells OnNameInput that the player has not typed the new text
  NameLabel->SetValue(first_part + second_part);
  m_is_suggesting = false;
  NameLabel->SelectAllAndType();
}

void UIInputDlgRandomName::OnBtnChooseHero(SexType sex) {
  _curSexType = sex;
  if (!m_has_player_typed) OnBtnRandomClick();
}
