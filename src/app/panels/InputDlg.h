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
  bool IsTribeName = false;  // takes the dialog that can suggest names
  bool AutoRandom =
      false;  // starts with a random name and lets the player choose a picture, or else shows only the chief's
};

// Asks the player for a line of text, and for a choice beside it where the template has buttons for one.
class InputDlg : public Component {
 public:
  Event<InputDlg&, const std::string& /*input*/, int /*select_index*/> OnDlgInput;
  Event<InputDlg&> OnDlgClosed;

  void Create(const InputForm& form);

  // What was typed, once it is long enough; "" and a warning before.
  std::string GetInputString() const;

  void HideCloseButton() { SetShown(UIBtnClose, false); }  // only an answer ends it

  void OnClickYes();
  void OnClickSelectItem();
  void OnClickClose() { Object().Destroy(); }

 private:
  void Start() override;
  void Destroyed() override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  void ShowOnlyChief();

  bool InScene = false;  // it is part of a scene, and not opened over one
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
