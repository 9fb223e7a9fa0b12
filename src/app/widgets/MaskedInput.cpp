#include "app/widgets/MaskedInput.h"

#include <algorithm>

#include "model/base/CommonManager.h"

namespace {

// Replaces what the player has typed by the text that will be sent, in which forbidden words and characters are "?".
// The caret keeps its distance from the end of the text, because usually only the text before the caret has changed.
void ReplaceText(TextInput& input, std::string_view text) {
  const std::size_t behind_caret = input.Value().size() - input.SelectionEnd();
  input.SetValue(text);
  const std::size_t caret = text.size() - std::min(text.size(), behind_caret);
  input.Select(caret, caret);
}

}  // namespace

void ShowAsSent(TextInput& input, int max_letters) {
  ReplaceText(input, CommonManager::CheckStringValidate(input.Value(), max_letters));
}

// Shows the text in the field as it will be sent, without blanks at the start and at the end. But if the text ends with
// blanks, one of them stays in the field, because the player may go on typing after it.
void ShowTrimmedAsSent(TextInput& input, int max_letters) {
  const std::string_view typed = input.Value();
  const std::string_view end = typed.ends_with(' ') ? " " : "";
  ReplaceText(input, CommonManager::CheckStringValidate(Trim(typed), max_letters).append(end));
}
