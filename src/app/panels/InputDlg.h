#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

class UIInputDlgRandomName;

// Asks the player for a line of text, and for a choice beside it where the template has buttons for one.
class InputDlg : public Component {
 public:
  Event<InputDlg&, const std::string& /*input*/, int /*select_index*/> OnDlgInput;
  Event<InputDlg&> OnDlgClosed;

  // At least and at most so many letters. With auto_random a random name stands there first, and the player may choose;
  // otherwise only the chief's own picture is shown.
  void Create(const std::string& tip, const std::string& cur_text, int limit, int min_char, const std::string& tips2,
              bool auto_random);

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
