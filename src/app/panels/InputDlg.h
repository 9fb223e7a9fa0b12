#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

class UIInputDlgRandomName;

// What an input dialog asks for.
struct InputForm {
  std::string Title = {};
  std::string DefaultText = {};  // is in the field when the dialog opens
  int Limit = 0, MinChar = 0;    // the most and the fewest letters
  std::string Tips = {};
  bool IsTribeName = false;  // the dialog gets a button that suggests a random name
  bool AutoRandom = false;   // the field begins with a random name
};

// Asks the player for a line of text. If the template has buttons in SelectList, the player also chooses one of them.
class InputDlg : public Component {
 public:
  Event<InputDlg&, const std::string& /*input*/, int /*select_index*/> OnDlgInput;
  Event<InputDlg&> OnDlgClosed;

  void Create(const InputForm& form);

  std::string GetInputString() const;  // warns the player and returns "" if the text is too short

  void HideCloseButton() { SetShown(UIBtnClose, false); }  // the player then has to answer

  void OnClickYes();
  void OnClickSelectItem();
  void OnClickClose() { Object().Destroy(); }

 private:
  void Start() override;
  void Destroyed() override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  void ShowOnlyChief();
  void PrepareInputBox();

  bool InScene = false;  // the dialog is a fixed part of the scene: it has no dark mask behind it, and never closes
  std::string m_default_text;
  int m_min_char = 0;
  int m_select_idx = 0;

  Ref<Label> Tips, Tips2;
  Ref<TextInput> InputBox;
  Ref<Button> UIBtnClose;
  std::vector<Ref<Button>> SelectList;
  Ref<SceneObject> SelectEffect;
  Ref<UIInputDlgRandomName> MyRandom;

  FIELDS(InputDlg, InScene, Tips, Tips2, InputBox, UIBtnClose)
  OPTIONAL_FIELDS(InputDlg, SelectList, SelectEffect, MyRandom)
  OPERATIONS(InputDlg, OnClickYes, OnClickSelectItem, OnClickClose)
};
