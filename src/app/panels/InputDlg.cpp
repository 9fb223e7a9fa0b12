#include "app/panels/InputDlg.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "app/panels/UIInputDlgRandomName.h"
#include "app/widgets/MaskedInput.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(InputDlg)

namespace {

constexpr int LongestInput = 8;  // in letters; the rest is cut off

}  // namespace

void InputDlg::Create(const InputForm& form) {
  m_default_text = form.DefaultText;
  m_min_char = form.MinChar;
  SetText(Tips, form.Title);
  SetText(Tips2, form.Tips);
  if (InputBox) InputBox->SetLimit(form.Limit);
  if (MyRandom) MyRandom->AutoRandom = form.AutoRandom;
  if (!form.AutoRandom) ShowOnlyChief();
}

// If the dialog has pictures of a man and a woman, shows only the one that fits the player's chief.
void InputDlg::ShowOnlyChief() {
  SetShown(SelectEffect, false);  // the mark of the chosen picture
  const AvatarInst* chief = AccountInfo::MyChief();
  int sex_of_picture = SexType::Male;  // SelectList contains first the picture of a man, then that of a woman
  for (const Ref<Button>& picture : SelectList) {
    const bool fits_chief = !chief || chief->MyData()->Sex == sex_of_picture;  // without a chief, no picture is hidden
    ++sex_of_picture;
    if (!picture) continue;
    picture->Object().Show(fits_chief);
    picture->Object().Position.x = 0;  // moves the picture to the middle of the dialog
    picture->SetOn(false);             // the picture is a button, which now ignores taps
  }
}

// Opens the dialog with a dark mask behind it, unless the dialog is a fixed part of the scene (InScene).
void InputDlg::Start() {
  if (!InScene) {
    Common::ShowMask(Object());
    Notifications::WaitUntilClosed(*this);  // no notification appears while this dialog is open
    // The Back key and a tap beside the dialog close it, unless its close button is hidden.
    Opened::Add(*this, [this] {
      if (!UIBtnClose || UIBtnClose->Object().IsShownSelf()) OnClickClose();
    });
  }
  if (InputBox) PrepareInputBox();
  const bool answers_itself = Common::Instance && Common::Instance->AutoPilot && !InScene;  // a setting for developers
  if (answers_itself) OnClickYes();
}

void InputDlg::PrepareInputBox() {
  Listen(InputBox->OnSubmit, &InputDlg::OnClickYes);
  Listen(InputBox->OnChange, [this] { ShowTrimmedAsSent(*InputBox, LongestInput); });
  if (!m_default_text.empty()) {
    InputBox->SetDefaultText(m_default_text);
    InputBox->SetValue(m_default_text);
  }
  InputBox->SelectAllAndType();
}

void InputDlg::Destroyed() {
  Common::CloseMask(Object());
  OnDlgClosed(*this);
}

std::string InputDlg::GetInputString() const {
  const std::string input =
      InputBox ? CommonManager::CheckStringValidate(Trim(InputBox->Value()), LongestInput) : std::string();
  if (static_cast<int>(Utf16Length(input)) >= m_min_char) return input;
  Warn("NeedInputMore", m_min_char);
  return "";
}

void InputDlg::OnClickYes() {
  const std::string input = GetInputString();
  if (input.empty()) return;
  OnDlgInput(*this, input, m_select_idx);
  if (!InScene) Object().Destroy();
}

// Marks the picture of the male or female chief that the player has tapped. If he has not typed a name, suggests one
// for a chief of that sex.
void InputDlg::OnClickSelectItem() {
  const auto chosen = std::ranges::find(SelectList, Button::Current(), &Ref<Button>::Get);
  if (chosen == SelectList.end()) return;
  m_select_idx = static_cast<int>(chosen - SelectList.begin());
  if (SelectEffect) Spring::Begin(*SelectEffect, (*chosen)->Object().Position, 20);
  if (MyRandom) MyRandom->OnBtnChooseHero(SexType(m_select_idx + 1));
}

Rect InputDlg::BuildDefaultLook(std::string_view name, const DefaultParts& parts) {
  return Look::MakeFramedPanel(*this, name, parts);
}
