#include "app/widgets/MaskedInput.h"

#include <algorithm>

#include "model/base/CommonManager.h"

namespace {

// Replaces the text in the field. The caret keeps its distance from the end, because usually only the text before the
// caret changes.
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

// Trims the text, but keeps one blank at the end, because the player may go on typing after it.
void ShowTrimmedAsSent(TextInput& input, int max_letters) {
  const std::string_view typed = input.Value();
  const std::string_view end = typed.ends_with(' ') ? " " : "";
  ReplaceText(input, CommonManager::CheckStringValidate(Trim(typed), max_letters).append(end));
}
